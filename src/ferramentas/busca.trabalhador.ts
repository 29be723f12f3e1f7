import { parentPort, workerData } from 'node:worker_threads'
import { buscarNotas } from './busca.ts'

buscarNotas(workerData).then(achado => parentPort!.postMessage(achado))
