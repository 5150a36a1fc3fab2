import type { FontItem, FontLists, WriteAuth } from '#common/protocol/records.ts'
import type { ObjectAttrs } from '#database/core/record.ts'

/** What a drawing is built from. */
export interface DrawingInformation {
  drawing: ObjectAttrs
  project?: ObjectAttrs
  /** Moves that are stored beside the records: entity identifier to the six numbers as JSON text. */
  entityMatrixMap?: Record<string, string>
}

export interface WriteAuthQuestion {
  drawingId: string
  groupId?: string
  ownerId?: string
  projectId?: string
  username?: string
}

/** What the editor asks of the server client while it opens drawings. */
export interface DrawingApi {
  readonly files: {
    getDrawingFromPartial(input: { drawingId: string; projectId?: string }): Promise<DrawingInformation>
  }
  getEntitiesMatrix(drawingId: string): Promise<Record<string, string> | undefined>
  getSymbolByIds(ids: string[]): Promise<ObjectAttrs[]>
  getOleImages(question: {
    drawingId: string
    pathFilter: string[]
  }): Promise<Record<string, { href: string; md5?: string; url?: string }>>
  getRemoteFontListAll(question: { user_id?: string; isSystem?: boolean; organization_id?: string }): Promise<FontLists>
  checkHasDrawingWriteAuth(question: WriteAuthQuestion): Promise<WriteAuth['data']>
}

export interface RemoteFont extends FontItem {
  kind: 'person' | 'team' | 'system'
}
