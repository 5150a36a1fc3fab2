import { type ById, forReaders } from './endpoints.ts'

const DRAWING = 'api/drawingHub/v1.0/drawing'

/** A drawing that refers to another one. Drawings that the asking user may not read have no name. */
export interface ReferringDrawing {
  drawingId?: string
  name?: string
}

/** What drawings tell of each other. */
export const referenceEndpoints = {
  /** How other drawings refer to this one, or to one of its versions. */
  referring: forReaders<
    ById & {
      answer: {
        totalRefCount: number
        notLatestVersionReferences: ReferringDrawing[]
        /** Drawings that show just this state, each once. */
        shownIn: ReferringDrawing[]
      }
    }
  >('GET', `${DRAWING}/:id/external-references`, 'path.id'),
  /** The name of a drawing that others refer to. */
  referenced: forReaders<ById & { answer: { id: string; referenceName: string } }>(
    'GET',
    'api/drawingHub/v1.0/external-references/:id',
    'path.id',
  ),
  /** One of its attributes, such as "systemVariable". */
  drawingAttr: forReaders<{ path: { id: string; name: string }; answer: Record<string, unknown> }>(
    'GET',
    `${DRAWING}/:id/attr/:name`,
    'path.id',
  ),
}
