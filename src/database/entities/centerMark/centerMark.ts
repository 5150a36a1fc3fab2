/*
 * Draws a centre mark, a small cross with four optional centre lines, from numbers kept in the
 * entity's `customedProps`. The content is built around (0, 0) in the mark's own frame, so a move
 * changes only `position`, while a new radius or extension changes the content. The mark keeps a
 * radius of its own and reads its circle only in `followCurve`, which takes over centre and radius
 * when the curve changes. Scaling is worked into the numbers and never stays behind in `sx` or
 * `sy`.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import { IconEnum } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { PropertyGroup, PropertyItem } from '#database/core/objects/properties.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { distance, samePoint, sub } from '#geometry/base/vec.ts'
import { arcCircle } from '#geometry/arc/arcMath.ts'
import type { ArcRecord, CircleRecord } from '#geometry/base/types.ts'
import { followCurves, type Sitting } from '../base/attached.ts'
import { shapeGroup } from '../base/propertyRows.ts'
import { type CustomAttrs, DbCustomBlockEntity } from '../block/customBlockEntity.ts'
import type { Placement } from '../block/placement.ts'
import { pointsToLines } from '../datum/graphics.ts'

/**
 * The order is shared: `extensionPoints` answers its points in it, and the arrow grips are traced
 * back to a side by it. Changing it here alone would make a grip drag the wrong line.
 */
const sides = ['top', 'right', 'bottom', 'left'] as const
type Side = (typeof sides)[number]

/**
 * Extensions are lengths beyond the circle, not from its centre, and don't grow with the radius as
 * the cross does.
 */
export type CenterMarkProps = { [side in Side as `${side}Extension`]: number } & {
  radius: number
  /** The circle or arc that is marked. */
  targetId?: string
  /** Of the cross in the middle and of the gap around it, as parts of the diameter. */
  crosshairSize: number
  crosshairSpacing: number
  showExtension: boolean
  /** Follows its circle. */
  associated: boolean
}

/** How far centre lines run beyond the circle at least. */
const LEAST_EXTENSION = 3.5
const QUADRANTS = 4

/** The circle of an entity that can be marked. */
export function circleOf({ typeName, attrs }: DbEntity): { center: Point; radius: number } | undefined {
  // Goes by `typeName`, so it answers undefined for any other entity, and `followCurve` then does
  // nothing.
  if (typeName !== ObjectNameEnum.Circle && typeName !== ObjectNameEnum.Arc) return undefined
  const record = attrs as unknown
  // A circle's record holds these three values itself, while an arc's have to be worked out first.
  const { cx, cy, radius } = typeName === ObjectNameEnum.Arc ? arcCircle(record as ArcRecord) : (record as CircleRecord)
  return { center: { x: cx, y: cy }, radius }
}

/** A cross in the middle of a circle, with lines that run past it. */
export class DbCenterMark extends DbCustomBlockEntity<CenterMarkProps> implements Sitting {
  static override readonly typeName: string = ObjectNameEnum.CenterMark
  /**
   * The radius has no default, which is why methods that may meet a record without it read it as
   * 0.
   */
  static override readonly defaultProps: Omit<CenterMarkProps, 'radius'> = {
    crosshairSize: 0.1,
    crosshairSpacing: 0.05,
    leftExtension: LEAST_EXTENSION,
    rightExtension: LEAST_EXTENSION,
    topExtension: LEAST_EXTENSION,
    bottomExtension: LEAST_EXTENSION,
    showExtension: true,
    associated: true,
  }
  /**
   * A static override replaces the inherited list, so the base references have to be spread in
   * again.
   */
  static override readonly refs: readonly RefPath[] = [
    ...DbCustomBlockEntity.refs,
    { path: 'customedProps.targetId', lone: 'drop' },
  ]

  /**
   * Runs for each record that is set, so the same follower is added to the drawing repeatedly.
   */
  override beforeSetAttrs(record: CustomAttrs<CenterMarkProps>): CustomAttrs<CenterMarkProps> {
    this._drawing.followers.add(followCurves, 'hosted')
    return super.beforeSetAttrs(record)
  }

  // ----- content -----

  /** Above, on the right, below and on the left of the circle. */
  extensionPoints(): Point[] {
    const { radius = 0, showExtension = true, ...props } = this.customedProps
    if (!showExtension) return []
    // With radius 10 and the default extension of 3.5 a line ends 13.5 from the centre.
    const [top, right, bottom, left] = sides.map((side) => radius + (props[`${side}Extension`] ?? LEAST_EXTENSION))
    return [
      { x: 0, y: top },
      { x: right, y: 0 },
      { x: 0, y: -bottom },
      { x: -left, y: 0 },
    ]
  }

  /**
   * Sizes are parts of the diameter but are multiplied by the radius: with radius 10, size 0.1 and
   * spacing 0.05, `arm` is 1, so the cross is 2 wide, and `start` is 1 + 2 * 0.05 * 10 = 2, which
   * leaves a gap of 1.
   */
  override buildTemplateEntitiesAttributes(props: CenterMarkProps): TemplateRecord[] {
    const { radius = 0, crosshairSize, crosshairSpacing } = props
    const arm = crosshairSize * radius
    const start = arm + 2 * crosshairSpacing * radius
    const lines = this.extensionPoints().flatMap((end) => {
      const size = Math.hypot(end.x, end.y)
      // A line that would begin at or beyond its end is left out. As `start` isn't negative for
      // sizes of 0 or more, the test also keeps a `size` of 0 from being divided by.
      return start < size ? pointsToLines([{ x: (end.x / size) * start, y: (end.y / size) * start }, end]) : []
    })
    return [
      ...pointsToLines([
        { x: -arm, y: 0 },
        { x: arm, y: 0 },
      ]),
      ...pointsToLines([
        { x: 0, y: -arm },
        { x: 0, y: arm },
      ]),
      ...lines,
    ]
  }

  // ----- its circle -----

  followCurve(curve: DbEntity, former: DbEntity): void {
    // The former curve is needed to tell whether the mark still sat on its centre, within 0.001,
    // before the change.
    const [now, was] = [circleOf(curve), circleOf(former)]
    // Who has moved the mark away wants it there.
    if (!now || !was || !this.customedProps.associated || !samePoint(was.center, this.attrs.position, 1e-3)) return
    // Extensions stay as they are, so the centre lines keep their overhang at any radius.
    const customedProps = { ...this.customedProps, radius: now.radius }
    this.replaceAttrs({ ...this.attrs, position: now.center, customedProps })
  }
  /**
   * The mark stays where it is, with its last radius; only the link to the curve goes.
   */
  leaveCurve(): void {
    const { targetId: _gone, ...customedProps } = this.customedProps
    this.replaceAttrs({ ...this.attrs, customedProps })
  }

  /**
   * Turns a scale into plain numbers. With `sx` -2, radius 10, left 4 and right 6, the sides are
   * swapped first and then doubled: radius 20, left 12, right 8. The cross needs no change, as its
   * sizes are parts of the diameter.
   */
  protected override writePlacement(
    place: Partial<Placement>,
    _tf: () => MatrixRecord,
    skipChangedKeys?: boolean,
  ): void {
    const { sx, ...next } = { ...this.attrs, ...place }
    const { customedProps } = this
    const { leftExtension: left, rightExtension: right } = customedProps
    const factor = Math.abs(sx)
    // A copy, because the loop below writes into it and the present record must stay untouched.
    const props = { ...customedProps, ...(sx < 0 && { leftExtension: right, rightExtension: left }) }
    if (factor !== 1) {
      props.radius *= factor
      for (const side of sides) props[`${side}Extension`] *= factor
    }
    // The scale is now in the numbers; left in `sx` it would be applied a second time.
    this.replaceAttrs({ ...next, sx: 1, sy: 1, customedProps: props }, skipChangedKeys)
  }

  // ----- grips -----

  override getRelativeGripPoints(): GripPoint[] {
    const { radius = 0 } = this.customedProps
    const quadrants = [
      { x: 0, y: radius },
      { x: radius, y: 0 },
      { x: 0, y: -radius },
      { x: -radius, y: 0 },
    ]
    // Without centre lines there are no arrows, and the list ends after the centre and the four
    // quadrants.
    const arrows = this.extensionPoints().map((point, i) => ({
      ...point,
      type: IconEnum.vertexArrow,
      rotate: -90 * i + this.attrs.rotate,
      kind: 'itemSpacing',
    }))
    return [{ x: 0, y: 0 }, ...quadrants, ...arrows]
  }

  /**
   * Indexes follow `getRelativeGripPoints`: 0 is the centre, 1 to 4 are quadrants, 5 to 8 the
   * arrows in the order of `sides`.
   */
  override moveGripPointsAt(index: number, newPos: Point): void {
    const { radius } = this.customedProps
    const away = distance(this.attrs.position, newPos)
    if (index === 0) this.translate(sub(newPos, this.attrs.position))
    else if (index <= QUADRANTS)
      this.updateCustomedProps((props) => {
        props.radius = away
      })
    else if (this.customedProps.showExtension && sides[index - QUADRANTS - 1])
      this.updateCustomedProps((props) => {
        // The distance counts from the centre in any direction: with radius 10, a cursor 18 away
        // gives 8, and one 11 away gives the least, 3.5.
        props[`${sides[index - QUADRANTS - 1]}Extension`] = Math.max(away - radius, LEAST_EXTENSION)
      })
  }

  /** Centre lines end no nearer to the circle than their grips let them. */
  override setProperty(key: string, value: unknown): void {
    const least = key.endsWith('Extension') ? LEAST_EXTENSION : 0
    // Only real numbers are limited; switches and other values pass unchanged.
    const isSize = typeof value === 'number' && key.startsWith('customedProps.')
    super.setProperty(key, isSize ? Math.max(value, least) : value)
  }
  override getProperty(): PropertyGroup[] {
    const item = (key: keyof CenterMarkProps, kind: PropertyItem['kind'], intlId?: string): PropertyItem => ({
      name: `customedProps.${key}`,
      intlId: intlId ?? `noun.property.circleCenterMark.${key}`,
      kind,
      reload: true,
    })
    // The radius is not offered here; it comes from the circle or from a quadrant grip.
    const numbers = [
      'crosshairSize',
      'crosshairSpacing',
      'leftExtension',
      'rightExtension',
      'topExtension',
      'bottomExtension',
    ] as const
    return [
      ...super.getProperty({ withShapes: false }),
      shapeGroup([
        ...numbers.map((key) => item(key, 'number')),
        item('showExtension', 'switch'),
        item('associated', 'switch', 'noun.associate'),
      ]),
    ]
  }
}
