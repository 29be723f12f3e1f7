/** How far the person's Claude goes in this edition, said to the person before they connect it. */
export const comoOClaudeAge = (sozinho: boolean) =>
  sozinho
    ? 'Ele executa o trabalho que vocês combinaram e registra cada ação no app, onde você acompanha e pode pausar.'
    : 'Nada é enviado ou publicado sem você pedir.'
