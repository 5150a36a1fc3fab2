/*
 * Describes a ray or a line endless both ways by a base point and a direction. Nothing is cut to a
 * length here: building carries base, direction and dash period into the placement's coordinates
 * and passes them on with the clips, since the visible stretch depends on the view.
 */
import type { Point } from '#geometry/base/types.ts'
import { along } from '#geometry/base/vec.ts'
import { dashesOf, patternPeriod } from '../lines/dashes.ts'
import { BaseDashGeometry } from './baseDashGeometry.ts'
import { GEOMETRY_TYPE } from './geometryType.ts'
import { place, scaleOf } from './placing.ts'
import type { LineLook, PieceTarget, Placement } from './target.ts'

/** A line without end. */
export class LineGeometry extends BaseDashGeometry {
  constructor(
    look: LineLook,
    public base: Point = { x: 0, y: 0 },
    public dir: Point = { x: 1, y: 0 },
    public both = false,
  ) {
    super(look)
  }

  /** Begins at the point. */
  setRay(base: Point, unitDir: Point): this {
    return Object.assign(this, { base, dir: unitDir, both: false })
  }

  /** Runs through the point. */
  setXLine(base: Point, unitDir: Point): this {
    return Object.assign(this, { base, dir: unitDir, both: true })
  }

  /** The line; areas and strokes of its letters. */
  override get pieces(): number {
    // `build` takes more than one piece as the sign that letters are wanted, so the count and the
    // `lettered` record have to agree.
    return this.checkRenderLineTypeText(this.lineType) ? 3 : 1
  }

  get geometryType(): GEOMETRY_TYPE {
    return this.both ? GEOMETRY_TYPE.xLine : GEOMETRY_TYPE.ray
  }

  build(target: PieceTarget, at: Placement): void {
    const { lineType, lineTypeScale, lineWeight } = this
    const base = place(this.base, at)
    // The direction is found from two placed points, because a matrix may turn or stretch it and
    // its translation must drop out. Dividing by the distance makes it a unit vector again.
    const end = place(along(this.base, this.dir, 1), at)
    const length = Math.hypot(end.x - base.x, end.y - base.y)
    const dir = { x: (end.x - base.x) / length, y: (end.y - base.y) / length }
    const scale = scaleOf(at)
    const period = patternPeriod(lineType, lineTypeScale) * scale
    // A scale of 0 or none counts as 1 and the sign is dropped: -2 in a placement that scales by 3
    // gives 6.
    const lettered = lineType && this.pieces > 1 ? { lineType, scale: Math.abs(lineTypeScale || 1) * scale } : undefined
    const ray = { base, dir, both: this.both, dashes: dashesOf(lineType), period, clips: at.clips, lettered }
    target.addRay(ray, this, lineWeight)
  }
}

/** One without gaps, whatever else its line type says. */
export class SolidLineGeometry extends LineGeometry {
  constructor(look: LineLook, ...line: [base?: Point, dir?: Point, both?: boolean]) {
    // The look is copied, so the caller's keeps its line type. Left out arguments still get the
    // defaults of the base class.
    super({ ...look, lineType: undefined }, ...line)
  }
}
