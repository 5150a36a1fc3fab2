import type { FontItem } from '#common/protocol/records.ts'
import type { DrawingFiles } from '#database/api/drawingFile.ts'
import type { HttpClient } from '#database/api/httpClient.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'

/** The way to the drawing server. */
export interface DrawingApi {
  readonly http: Pick<HttpClient, 'call'>
  readonly files: Pick<DrawingFiles, 'getDrawingFromPartial'>
}

/** What a drawing is built from. */
export interface DrawingInformation {
  drawing: ObjectAttrs
  project?: ObjectAttrs
  /** Moves that are stored beside the records: entity identifier to the six numbers as JSON text. */
  entityMatrixMap?: Record<string, string>
}

export interface RemoteFont extends FontItem {
  kind: 'person' | 'team' | 'system'
}
