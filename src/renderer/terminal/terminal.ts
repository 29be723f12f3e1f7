import { startAssistantPanel } from './painel.ts'

startAssistantPanel()
