import { editorAddress } from '#common/protocol/endpoints.ts'
import { projectEndpoints } from '#common/protocol/projects.ts'
import type { HttpClient } from '#database/api/httpClient.ts'
import { QUIET } from './projectBrowser.ts'

export interface NewDrawing {
  name: string
  projectId: string
  /** What it is a copy of. */
  sourceId?: string
}

export interface NewWindow {
  location: { href: string }
  close(): void
}

/** Makes the drawing on the server. Whose it is follows from the session. */
export async function createDrawing(
  http: Pick<HttpClient, 'call'>,
  { name, projectId, sourceId }: NewDrawing,
): Promise<string> {
  const { result } = await (sourceId
    ? http.call(projectEndpoints.copyDrawing, { body: { drawingId: sourceId, name, projectId } }, QUIET)
    : http.call(
        projectEndpoints.addDrawing,
        {
          body: { name, project_id: projectId, customedProps: { drawing: name } },
        },
        QUIET,
      ))
  return result.id ?? ''
}

/**
 * Browsers open windows only within a click, so an empty one opens before the server is asked. It goes when there is
 * nothing to show in it. Answers whether the drawing is to be seen.
 */
export async function inNewWindow(
  create: Promise<string> | (() => Promise<string>),
  open: () => NewWindow | null = () => window.open('', '_blank'),
): Promise<boolean> {
  const page = open()
  try {
    const id = await (typeof create === 'function' ? create() : create)
    if (page) page.location.href = new URL(editorAddress(id), location.origin).href
    return page !== null
  } catch (error) {
    page?.close()
    throw error
  }
}
