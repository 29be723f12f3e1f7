import { createLiveLayer } from './camada-ao-vivo.ts'
import { watchClaudeConnection } from './conexao-do-claude.ts'
import { createGuide } from './guia.ts'
import { startAssistantPanel } from './painel.ts'

startAssistantPanel({ createLiveLayer, createGuide, watchClaudeConnection })
