import { createGuide } from './guia.ts'
import { startAssistantPanel } from './painel.ts'

startAssistantPanel({ createGuide })
