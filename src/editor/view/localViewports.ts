import { localTexts, readLocal, type TextStorage, writeLocal } from '#common/page/storage.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'

/** The view last seen of a drawing, or inside one of its viewports. */
export interface LocalViewport {
  matrix?: MatrixRecord
  twistAngle?: number
  center?: Point
  height?: number
  /** What the viewport looked like that the view rests on. */
  basis?: string
}

interface Stored {
  activeId: string | null
  views: Record<string, LocalViewport>
}

const LIST_KEY = 'localViewports'
/** Views of drawings that nobody opened for long make room for others. */
const MAX_DRAWINGS = 200

const isMatrix = (m: unknown): m is MatrixRecord =>
  typeof m === 'object' &&
  m !== null &&
  (['a', 'b', 'c', 'd', 'tx', 'ty'] as const).every((k) => Number.isFinite((m as MatrixRecord)[k])) &&
  (m as MatrixRecord).a * (m as MatrixRecord).d - (m as MatrixRecord).b * (m as MatrixRecord).c !== 0

/** Where the user was in a drawing, kept on this machine. */
export class LocalViewports {
  private readonly key: string

  constructor(
    readonly drawingId: string,
    private readonly storage: TextStorage = localTexts,
  ) {
    this.key = `localViewports:${drawingId}`
  }

  private read(): Stored {
    const stored = readLocal<Partial<Stored> | null>(this.key, null, this.storage)
    return { activeId: stored?.activeId ?? null, views: stored?.views ?? {} }
  }

  private write(stored: Stored): void {
    try {
      writeLocal(this.key, stored, this.storage)
      const others = readLocal<string[]>(LIST_KEY, [], this.storage).filter((id) => id !== this.drawingId)
      for (const id of others.splice(MAX_DRAWINGS - 1)) this.storage.removeItem(`localViewports:${id}`)
      writeLocal(LIST_KEY, [this.drawingId, ...others], this.storage)
    } catch {
      // A full store costs the user a remembered view, nothing more.
    }
  }

  /** The layout last active; null is the model. */
  get activeId(): string | null {
    return this.read().activeId
  }

  set activeId(value: string | null) {
    this.write({ ...this.read(), activeId: value })
  }

  currentViewport(id = this.drawingId): LocalViewport | undefined {
    const view = this.read().views[id]
    return view && (view.matrix === undefined || isMatrix(view.matrix)) ? view : undefined
  }

  setViewport(view: LocalViewport, id = this.drawingId): void {
    const stored = this.read()
    this.write({ ...stored, views: { ...stored.views, [id]: view } })
  }
}
