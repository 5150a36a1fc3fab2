import type { DrawingBatch } from '#common/protocol/records.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import type { CommitServer } from './server.ts'

/** Enough for most commits; what isn't used is lost, which costs nothing. */
const RESERVE = 200
const REFILL_DELAY = 300

/**
 * Order indexes of one drawing, fetched ahead so that new objects have their identifiers at once. They also say what
 * lies above what, so a reserve is dropped as soon as somebody has drawn with later ones.
 */
export class OrderIndexes {
  private free: number[] = []
  private timer?: ReturnType<typeof setTimeout>

  constructor(
    private readonly server: CommitServer,
    private readonly drawing: DbDrawing,
  ) {}

  /** Nothing when the reserve is too small. */
  take(num: number): number[] | undefined {
    if (num > this.free.length) return undefined
    const taken = this.free.splice(0, num)
    if (this.free.length < RESERVE / 2) this.refill(0)
    return taken
  }

  async fetch(num: number): Promise<number[]> {
    const fresh = await this.server.nextIds(this.drawing.id as string, num + RESERVE)
    this.free = fresh.slice(num)
    return fresh.slice(0, num)
  }

  /** A colleague's new objects lie above what the reserve would give. */
  notice({ content }: DrawingBatch): void {
    const first = this.free[0]
    if (first === undefined) return
    const later = content.some(
      ({ action, payload }) =>
        action === 'create' && Number(/"id":"\d+:[0-9a-f]{32}:(\d+)"/.exec(payload)?.[1]) > first,
    )
    if (!later) return
    this.free = []
    this.refill(REFILL_DELAY)
  }

  /** So many new objects may come at once: with their identifiers at hand they leave in one request. */
  expect(num: number): void {
    if (num > this.free.length) this.refill(0, num + RESERVE)
  }

  refill(delay: number, num = RESERVE): void {
    clearTimeout(this.timer)
    this.timer = setTimeout(() => {
      // Who only reads gets none.
      if (this.drawing.mode === DrawingMode.read) return
      // Without a reserve the next commit asks for itself, and insists.
      this.server
        .nextIds(this.drawing.id as string, num)
        .then((fresh) => {
          if (!this.free.length || fresh[0] > this.free[0]) this.free = fresh
        })
        .catch(() => undefined)
    }, delay)
  }

  dispose(): void {
    clearTimeout(this.timer)
  }
}
