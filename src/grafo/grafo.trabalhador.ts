import { parentPort, workerData } from 'node:worker_threads'
import { buildGraph } from './build.ts'
import type { GrafoPronto, NotaNoDisco } from './em-trabalhador.ts'

const { graph, records } = buildGraph(workerData)
const notas = new Map<string, NotaNoDisco>()
for (const [id, { nota, arquivo }] of records) {
  const { path, startLine, endLine } = nota
  notas.set(id, { arquivo, path, startLine, endLine })
}
const pronto: GrafoPronto = { json: new TextEncoder().encode(JSON.stringify(graph)), notas }
parentPort!.postMessage(pronto, [pronto.json.buffer])
