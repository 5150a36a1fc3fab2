/*
 * Turns runs of letters into filled areas or pen strokes, for subclasses to use in their own
 * `build`. Both methods fill the shape they are given, and without a glyph book it stays empty.
 * They differ in order: areas are transformed and cut as triangles, strokes are cut as lines
 * before they get their width.
 */
import type { LetterRun } from '#database/core/objects/renderer.ts'
import { addThinRun, addWideRun } from '../lines/lines.ts'
import type { Shape } from '../meshes/mesh.ts'
import { LeafGeometry, Rank } from './gpuGeometry.ts'
import { clipped, clipRuns, place, transformBuffer } from './placing.ts'
import type { Look, PieceTarget, Placement } from './target.ts'

export interface TextLook extends Look {
  lineWeight?: number
}

/** Letters as polygons, sharp at every zoom: areas, or the strokes of fonts that are drawn with a pen. */
export abstract class PolygonTextGeometry extends LeafGeometry {
  readonly rank = Rank.text

  /** Of strokes, in pixels. */
  readonly lineWeight: number

  constructor(
    look: TextLook,
    readonly runs: readonly LetterRun[],
  ) {
    super(look)
    this.lineWeight = look.lineWeight ?? 1
  }

  override get look(): TextLook {
    // Adds the weight, so that a geometry made from this look keeps it.
    return { ...super.look, lineWeight: this.lineWeight }
  }

  areas(target: PieceTarget, at: Placement, shape: Shape, fineness?: number): Shape {
    shape.begin('area')
    for (const run of this.runs) target.glyphs?.addAreas(shape, run, fineness)
    transformBuffer(shape, at.matrix)
    // May answer another buffer than `shape`, if a clip cut something.
    return clipped(shape, at, target)
  }

  strokes(target: PieceTarget, at: Placement, shape: Shape): Shape {
    const isWide = this.lineWeight > 1
    shape.begin(isWide ? 'wide' : 'line')
    const strokes = this.runs.flatMap((run) => target.glyphs?.strokes(run) ?? [])
    const runs = strokes.map((points) => ({ points: points.map((p) => place(p, at)) }))
    for (const run of clipRuns(runs, at.clips)) (isWide ? addWideRun : addThinRun)(shape, run)
    return shape
  }
}
