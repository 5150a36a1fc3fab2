/*
 * Keeps a landing as a left end, a width and a thickness in its own axes, and draws it together
 * with the flight in its first slot. Grips and stretching turn points of the drawing into these
 * axes, work out a whole new set of parameters and write it in one go. Scaling, mirroring and
 * flipping only return parameters, which the base class places and stores. Whatever changes an end
 * goes through withEnds, which keeps the opposite end fixed.
 */
import type { DbEntity, GripPoint, SelectPoint } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import { lengthItem } from '#database/entities/base/propertyRows.ts'
import { toRadian } from '#geometry/base/angle.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import type { Point, Rect } from '#geometry/base/types.ts'
import { add, rotateVector } from '#geometry/base/vec.ts'
import { getLayerAttrsByType, LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchType } from '../../../shared/names.ts'
import { followSectionStairs } from './following.ts'
import { drawPanel, panelCorners, panelOutline } from './landing.ts'
import { DbSectionPart, lineRecords } from './sectionPart.ts'
import { defaultPanel, drawable, type FlightProps, type PanelProps, StaircaseConnectTypeEnum } from './sectionProps.ts'

const { LEFT_BOTTOM, RIGHT_BOTTOM, LEFT_TOP, RIGHT_TOP } = StaircaseConnectTypeEnum
/**
 * A mirror image about a vertical swaps left and right; bottom and top stay.
 */
const besideOf = {
  LEFT_BOTTOM: RIGHT_BOTTOM,
  RIGHT_BOTTOM: LEFT_BOTTOM,
  LEFT_TOP: RIGHT_TOP,
  RIGHT_TOP: LEFT_TOP,
} as const
/**
 * A flip about a level swaps bottom and top; the side stays.
 */
const aboveOf = {
  LEFT_BOTTOM: LEFT_TOP,
  LEFT_TOP: LEFT_BOTTOM,
  RIGHT_BOTTOM: RIGHT_TOP,
  RIGHT_TOP: RIGHT_BOTTOM,
} as const

/**
 * Limits only the dragging and stretching of an end. Scaling can make a landing narrower.
 */
const NARROWEST = 100

/** A landing of a stair in a section of the building. */
export class DbSectionPanel extends DbSectionPart<PanelProps> {
  static override readonly typeName: string = ArchType.SECTION_PANEL
  static override readonly defaultProps = defaultPanel
  static override readonly sizes = ['platformWidth', 'plateThickness']

  override onInitialized(): void {
    this._drawing.followers.add(followSectionStairs, 'joints')
  }
  override getDefaultLayer(): LayerAttrs {
    return getLayerAttrsByType(LayerTranslateKeyEnum.BUILDING_SECTION_FLOOR, this._drawing)
  }

  /**
   * Undefined when the slot is empty, holds something else than a flight, or holds one with other
   * axes, whose parameters can't be compared with these. Steps that can't be drawn are replaced by
   * usable ones before the landing is fitted to them.
   */
  private get flight(): FlightProps | undefined {
    const flight = this.connected(0)
    if (flight?.typeName !== ArchType.SECTION_STAIRCASE || !this.sharesAxes(flight)) return undefined
    return drawable((flight as DbSectionPart<FlightProps>).customedProps)
  }
  override buildTemplateEntitiesAttributes(props: PanelProps): TemplateRecord[] {
    const { edges, beam, finish } = drawPanel(props, this.flight)
    return [...lineRecords([...edges, ...beam], this.look), ...lineRecords(finish, this.finishLook)]
  }
  override cutOutline(): Point[] {
    return panelOutline(this.customedProps, this.flight)
  }

  // ----- grips and stretching -----

  /** Both ends of the surface, its middle, and the middle of the underside. */
  override getRelativeGripPoints(): GripPoint[] {
    const [start, end, , under] = panelCorners(this.customedProps)
    const middle = (start.x + end.x) / 2
    // moveGripPointsAt goes by this order: 0 moves the landing, 1 and 2 its left and right end, 3
    // the underside.
    return [{ x: middle, y: start.y }, start, end, { x: middle, y: under.y }]
  }
  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity?: DbEntity): void {
    // Reckoned from the object as it was before the drag when that is given, so that repeated
    // calls don't add up.
    const origin = originEntity instanceof DbSectionPanel ? originEntity : this
    const { customedProps: props } = origin
    const { position, platformWidth } = props
    const { x, y } = origin.toOwnFrame(newPos)
    // The grip is the middle, the position the left end: a landing of 1200 dropped at x = 1600
    // begins at 1000. Pulling the underside up to the surface or over it leaves a thickness of 1.
    if (index === 0) this.writeProps({ ...props, position: { x: x - platformWidth / 2, y } })
    else if (index === 3) this.writeProps({ ...props, plateThickness: Math.max(1, position.y - y) })
    else this.writeProps(withEnds(props, index === 1 ? x : position.x, index === 2 ? x : position.x + platformWidth))
  }

  /**
   * Here 0 is the left end and 1 the right, unlike the grips, where these are 1 and 2. The
   * rectangle is compared with points of the drawing, so the ends are converted first.
   */
  override getSelectPoints(rect?: Rect): SelectPoint[] {
    const [start, end] = panelCorners(this.customedProps)
    return [start, end].flatMap((own, index) => {
      const point = this.toDrawing(own)
      return !rect || GeoPoint.isPointInRect(point, rect) ? [{ index, point }] : []
    })
  }
  override updateStretchModel(points: SelectPoint[], offset: Point, originEntity?: DbEntity): void {
    const { customedProps: props } = originEntity instanceof DbSectionPanel ? originEntity : this
    // The offset comes along the axes of the drawing. For a landing turned by 90 degrees, (0, 100)
    // becomes (100, 0) and lengthens or shortens it.
    const own = rotateVector(offset, -toRadian(this.attrs.rotate))
    const { position, platformWidth } = props
    const moved = new Set(points.map(({ index }) => index))
    // With both ends chosen the landing moves whole. With one, only the part of the offset along
    // the surface counts, so it stays level.
    if (moved.size > 1) this.writeProps({ ...props, position: add(position, own) })
    else if (moved.has(0)) this.writeProps(withEnds(props, position.x + own.x, position.x + platformWidth))
    else if (moved.has(1)) this.writeProps(withEnds(props, position.x, position.x + platformWidth + own.x))
  }

  // ----- moving -----

  protected override scaledProps(factor: number): PanelProps {
    // The position is left as it is, because writePlacement works it out from the whole motion.
    const { platformWidth, plateThickness, surfaceLayerThickness } = this.customedProps
    return {
      ...this.customedProps,
      platformWidth: platformWidth * factor,
      plateThickness: plateThickness * factor,
      surfaceLayerThickness: surfaceLayerThickness * factor,
    }
  }
  protected override mirroredProps(props: PanelProps): PanelProps {
    const { position, platformWidth, stairConnectType } = props
    // The image of the right end becomes the new left end: from x = 200 with a width of 1200 it
    // lies at -1400. writePlacement passes a position at the origin and adds the result to the
    // place it has found.
    const corner = { x: -position.x - platformWidth, y: position.y }
    return { ...props, position: corner, stairConnectType: besideOf[stairConnectType] }
  }
  protected override flippedProps(level: number): PanelProps {
    const { position, stairConnectType } = this.customedProps
    // Only the surface is reflected: about a level of 3000 it goes from 1000 to 5000. The
    // thickness still counts downwards from there.
    const corner = { x: position.x, y: 2 * level - position.y }
    return { ...this.customedProps, position: corner, stairConnectType: aboveOf[stairConnectType] }
  }

  // ----- properties -----

  override getProperty(): PropertyGroup[] {
    const items: PropertyGroup['items'] = [
      lengthItem('platformWidth', 'arch.sectionStair.landing'),
      lengthItem('plateThickness', 'arch.sectionStair.slab'),
      lengthItem('surfaceLayerThickness', 'arch.sectionStair.finish'),
    ]
    return [...super.getProperty({ withShapes: false }), { groupIntlId: 'noun.property.data', items }]
  }
}

/** The end that isn't drawn stays. */
function withEnds(props: PanelProps, left: number, right: number): PanelProps {
  // Also catches ends that were dragged past each other, where the difference is negative.
  const platformWidth = Math.max(NARROWEST, right - left)
  // The callers hand over the stored x unchanged when the right end moves, so an exact comparison
  // is enough. With ends at 0 and 1200, a left end dragged to 1150 gives a width of 100 and a
  // position of 1100, and the right end stays at 1200.
  const isLeftDrawn = left !== props.position.x
  return { ...props, platformWidth, position: { x: isLeftDrawn ? right - platformWidth : left, y: props.position.y } }
}
