import { forAccounts } from './endpoints.ts'

const CHECKS = 'api/archCheck/v1.0'

/** What an outside service knows of the building code, handed on by the server, which alone knows how to ask it. */
export const checkEndpoints = {
  /** Answers the events of a new chat as they come. */
  startCheckChat: forAccounts<{ body: { message: string } }>('POST', `${CHECKS}/chat`),
  checkChatMessages: forAccounts<{
    query: { conversation_id: string; chat_id: string }
    answer: { data?: ChatMessage[] }
  }>('GET', `${CHECKS}/messages`),
}

export interface ChatMessage {
  content?: string
}
