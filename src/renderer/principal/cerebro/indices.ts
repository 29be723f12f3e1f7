import { chaveDeCaminho, type EstadoDoCerebro } from './estado.ts'
import type { GrafoDoCerebro, LinkDoCerebro, NotaDoCerebro } from './tipos.ts'

export function indexarGrafo(
  grafo: GrafoDoCerebro,
): Pick<EstadoDoCerebro, 'notas' | 'vizinhos' | 'linksDaNota' | 'notasPorCaminho' | 'notasDeDestaque'> {
  const notas = new Map(grafo.nodes.map(nota => [nota.id, nota]))
  const vizinhos = new Map<string, Set<string>>(grafo.nodes.map(({ id }) => [id, new Set()]))
  const linksDaNota = new Map<string, LinkDoCerebro[]>(grafo.nodes.map(({ id }) => [id, []]))
  for (const link of grafo.links) {
    vizinhos.get(link.source)!.add(link.target)
    vizinhos.get(link.target)!.add(link.source)
    linksDaNota.get(link.source)!.push(link)
    if (link.target !== link.source) linksDaNota.get(link.target)!.push(link)
  }
  const comCaminho = grafo.nodes.filter(nota => nota.path)
  const maisLigadas = new Map<string, NotaDoCerebro>()
  for (const nota of grafo.nodes) {
    const primeira = maisLigadas.get(nota.source)
    if (!primeira || (nota.degree || 0) > (primeira.degree || 0)) maisLigadas.set(nota.source, nota)
  }
  return {
    notas,
    vizinhos,
    linksDaNota,
    notasPorCaminho: new Map(comCaminho.map(nota => [chaveDeCaminho(nota.path), nota])),
    notasDeDestaque: new Set(maisLigadas.values()),
  }
}
