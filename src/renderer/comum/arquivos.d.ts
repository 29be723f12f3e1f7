/** The build puts a drawing's text into the script that imports it. */
declare module '*.svg' {
  const texto: string
  export default texto
}
