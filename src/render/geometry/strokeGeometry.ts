/*
 * Keeps line type, its scale and the line weight as fields that can change after construction, for
 * subclasses that draw with a line.
 */
import type { LineTypeRecord } from '#database/core/renderer.ts'
import { LeafGeometry, Rank } from './gpuGeometry.ts'
import type { LineLook } from './target.ts'

/** Something drawn with a line. */
export abstract class StrokeGeometry extends LeafGeometry implements LineLook {
  readonly rank = Rank.line
  lineType?: LineTypeRecord
  lineTypeScale?: number
  lineWeight: number

  constructor(look: LineLook) {
    super(look)
    this.lineType = look.lineType
    this.lineTypeScale = look.lineTypeScale
    this.lineWeight = look.lineWeight
  }

  override get look(): LineLook {
    // Read from the current fields, so a copy made from this look includes what the setters
    // changed since construction.
    const { lineType, lineTypeScale, lineWeight } = this
    return { ...super.look, lineType, lineTypeScale, lineWeight }
  }

  setLineType(lineType: LineTypeRecord | undefined): void {
    this.lineType = lineType
  }

  setLineTypeScale(scale: number | undefined): void {
    this.lineTypeScale = scale
  }

  setLineWeight(weight: number): void {
    this.lineWeight = weight
  }
}
