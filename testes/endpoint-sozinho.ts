// Runs the endpoint as a process of its own; its first line is the address for PRODUTO_ENDPOINT.
import { abrirEndpoint } from './endpoint.ts'

abrirEndpoint().then(({ endereco }) => console.log(endereco))
