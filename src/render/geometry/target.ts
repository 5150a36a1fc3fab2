import type { ImageOptions, LineTypeRecord } from '#database/core/objects/renderer.ts'
import type { Bbox, MatrixRecord, Point } from '#geometry/base/types.ts'
import type { Clip } from '../clip.ts'
import type { GlyphBook } from '../letters/letters.ts'
import type { Shape } from '../meshes/mesh.ts'

/** How a piece looks. */
export interface Look {
  /** As stored; fitted to the background when it is placed. */
  color: string
  /** The stored colour, where it is shown in another one until the background changes. */
  originColor?: string
  /** Transparency in percent. */
  opacity?: number
  /** Neither highlighted nor faded. */
  fixColor?: boolean
}

/** How a line looks. */
export interface LineLook extends Look {
  lineType?: LineTypeRecord
  lineTypeScale?: number
  /** In pixels; up to 1 it is as thin as can be. */
  lineWeight: number
}

/** Where a geometry is used: block content is shared by all insertions. */
export interface Placement {
  matrix?: MatrixRecord
  clips: readonly Clip[]
}

/** What needs building only where it can be told apart: letters, the lines of a hatch. A stand-in shows elsewhere. */
export interface Detail {
  bbox: Bbox
  /** Where a pixel covers more drawing units than this, the stand-in is shown. */
  displayLen: number
  /** Where a pixel covers less than this, curves show corners unless they are built finer. */
  roundLen?: number
  /** Pixels by which the lines of each piece are wide, where they are. */
  widths?: readonly number[]
  /**
   * The shape answered for each of its pieces; nothing when the piece isn't needed. Each step of fineness makes curves
   * round down to a fourth of `roundLen`.
   */
  build(part: number, window: Bbox, shape: Shape, fineness?: number): Shape | undefined
}

/** Takes in the pieces of a geometry, in the order in which they are given. */
export interface PieceTarget {
  readonly shape: Shape
  /** For results of cutting. */
  readonly spare: Shape
  readonly glyphs: GlyphBook | undefined
  /** The word by which vertices name a dash pattern; without lengths it is solid. */
  pattern(lengths: readonly number[], period: number): number
  /** The number of a list of gradient colours. */
  ramp(colors: readonly string[]): number
  /** `width` in pixels. */
  add(shape: Shape, look: Look, width?: number): void
  addImageGeometry(shape: Shape, look: Look, picture: PictureSource): void
  /** A line without end: cut to the view at every zoom. */
  addRay(ray: Ray, look: Look, width: number): void
  /** The shape stands for `parts` more pieces, which are built when they can be told apart. */
  addSimpleGeometry(standIn: Shape, look: Look, parts: number, detail: Detail): void
}

export type PictureSource = Pick<ImageOptions, 'sourceHref' | 'sourceImg'> & { sourceId: string }

export interface Ray {
  base: Point
  dir: Point
  /** Runs both ways. */
  both: boolean
  dashes: readonly number[]
  period: number
  clips: readonly Clip[]
  /** One with texts, and how much it is scaled. */
  lettered?: { lineType: LineTypeRecord; scale: number }
}

export const sameLook = (a: Look, b: Look): boolean =>
  a.color === b.color &&
  a.originColor === b.originColor &&
  (a.opacity ?? 0) === (b.opacity ?? 0) &&
  Boolean(a.fixColor) === Boolean(b.fixColor)
