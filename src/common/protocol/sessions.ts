/*
 * Describes the calls that read or end a session and ask what a user may do with a drawing. Only
 * the export question is declared for readers.
 */
import { type ById, forAnybody, forReaders } from './endpoints.ts'
import type { Session, WriteAuth } from './records.ts'

export const sessionEndpoints = {
  session: forAnybody<{ answer: Session }>('GET', 'api/authHub/v1.0/auth/session'),
  logout: forAnybody<{ answer: { result: true } }>('POST', 'api/authHub/v1.0/auth/logout'),
  writeAuth: forAnybody<{
    query: {
      drawingId: string
      groupId?: string
      ownerId?: string
      projectId?: string
      username?: string
      options?: string
    }
    answer: WriteAuth
  }>('GET', 'api/authHub/v1.0/auth/checkHasDrawingUpdateAuth'),
  exportAuth: forReaders<{
    /**
     * Keeps `id` beside `username`, because 'path.id' below names the field that holds the
     * drawing.
     */
    path: ById['path'] & { username: string }
    query: { options?: string }
    answer: { result: unknown }
  }>('GET', 'api/project-management/v1/drawing/:id/authorizations/update-export/:username', 'path.id'),
}
