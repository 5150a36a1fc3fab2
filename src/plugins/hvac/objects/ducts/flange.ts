/*
 * Draws the flange across one mouth of a fitting, as a single line or as a thin rectangle. Its
 * place is kept as the two ends of the mouth, without the part that reaches beyond the walls; that
 * is added when strokes or the bounding box are worked out. The link to the fitting and the number
 * of the mouth let the fitting's follower find the flange again and lay it anew.
 */
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { countPointsBbox, expandBbox } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { along, leftNormal, midPoint, pointTowards, sub, unit } from '#geometry/base/vec.ts'
import { chain } from '#plugins/shared/fittings/outline.ts'
import { linked } from '#plugins/shared/lines/contacts.ts'
import { HvacType, LayerCategory, SystemNameEnum } from '../../names.ts'
import type { OfAirSystem } from '../systems.ts'
import { ductLayer, toPlLine } from './look.ts'

/**
 * Start and end are the points at the duct walls; the drawn line is longer by the extension at
 * both ends.
 */
export interface FlangeParams {
  start: Point
  end: Point
  /** How far it reaches beyond the walls. */
  extension: number
  /** Along the duct; a line without it. */
  heigth: number
  /** Its air system. */
  style: string
  /** The fitting to which it belongs, and which of its mouths. */
  fittingId?: string
  /**
   * Index into the mouths of the fitting's joint, from 0, so test it against undefined and not for
   * truth.
   */
  port?: number
}

/** Across the mouth of a fitting. */
export class DbFlange extends DbCustomBlockEntity<FlangeParams> implements OfAirSystem {
  static override readonly typeName = HvacType.FLANGE
  static override readonly points = ['start', 'end']
  static override readonly defaultProps = { extension: 25, heigth: 0, style: SystemNameEnum.Pressurization }
  static override readonly refs: readonly RefPath[] = [{ path: 'customedProps.fittingId', lone: 'drop' }]

  /**
   * Follows the air system, so flanges of different systems can lie on different layers.
   */
  override getDefaultLayer(): LayerAttrs {
    return ductLayer(this.customedProps.style, LayerCategory.flange, this._drawing)
  }
  systemIn({ style }: FlangeParams): string {
    return style
  }
  /** It is there for its fitting: what one touches is that. */
  override get selectable(): boolean {
    return super.selectable && !linked(this, this.customedProps.fittingId)
  }
  override center(): Point {
    return midPoint(this.customedProps.start, this.customedProps.end)
  }
  /** Its fitting finds it also while it isn't shown. */
  override calculateBbox(): Bbox {
    // The ends are taken into the drawing's frame before the box is widened. With ends at (0, 0)
    // and (400, 0) and an extension of 25 it runs from (-25, -25) to (425, 25).
    const { start, end, extension } = this.customedProps
    return expandBbox(countPointsBbox([start, end].map((point) => this.toDrawing(point))), extension)
  }
  /**
   * A single grip in the middle: the ends can't be dragged one by one.
   */
  override getRelativeGripPoints(): Point[] {
    return [this.center()]
  }

  override buildTemplateEntitiesAttributes({ start, end, extension, heigth, style }: FlangeParams): TemplateRecord[] {
    // A negative distance moves each end away from the other. From (0, 0) and (400, 0) with an
    // extension of 25 come (-25, 0) and (425, 0).
    const [from, to] = [pointTowards(start, end, -extension), pointTowards(end, start, -extension)]
    const across = leftNormal(unit(sub(end, start)))
    const corner = (point: Point, side: number) => along(point, across, (side * heigth) / 2)
    // A heigth of 10 gives a closed outline with corners 5 to either side of the line; 0 would
    // fold that outline onto itself, so one stroke is drawn instead.
    const strokes = heigth
      ? chain(corner(from, 1), corner(to, 1), corner(to, -1), corner(from, -1), corner(from, 1))
      : chain(from, to)
    return toPlLine(strokes, this.attrs.layerId, style, this._drawing, this.parentId)
  }
}

export const isDbFlange = (object: unknown): object is DbFlange => object instanceof DbFlange
