import { enlarge } from '#geometry/base/bboxMath.ts'
import type { Bbox } from '#geometry/base/types.ts'

/** Where somebody has looked to find out what follows from a step. What has changed elsewhere changes nothing in it. */
export interface Reads {
  box?: Bbox
  /** Of settings. */
  kinds?: string[]
}

/** Notes what is read while the passes of a step run. */
export class ReadNotes {
  private box?: Bbox
  private readonly kinds = new Set<string>()

  noteBox(box: Readonly<Bbox>): void {
    // A look without end only asks whether there is anything at all.
    if (!Number.isFinite(box.minX + box.minY + box.maxX + box.maxY)) return
    if (this.box) enlarge(this.box, box)
    else this.box = { ...box }
  }
  noteKind(kind: string): void {
    this.kinds.add(kind)
  }

  get all(): Reads {
    const { box, kinds } = this
    return { ...(box && { box: { ...box } }), ...(kinds.size && { kinds: [...kinds] }) }
  }
}
