/*
 * Models a roughness symbol that either stands at its position or, once `connectBasePoint` is set,
 * is joined to that position by a leader. Incoming records are filled up with defaults, and `geo`
 * builds the geometry from the current properties and the drawing each time it is read.
 * `connectBasePoint` is kept relative to `attrs.position`, so code that shifts the position while
 * the symbol should stay has to work out that offset again. The palette reads stored values first
 * and falls back on the style or a fixed default.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { equal } from '#common/objects.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { type PropertyGroup, readPath } from '#database/core/objects/properties.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, samePoint, sub, transform } from '#geometry/base/vec.ts'
import { lengthItem, pointItems, shapeGroup, styleOptions } from '../base/propertyRows.ts'
import type { CustomAttrs } from '../block/customBlockEntity.ts'
import { DbSymbolOnCurve } from '../datum/symbolOnCurve.ts'
import { GeoMechSurfaceRoughness, type RoughnessData, type RoughnessProps } from './geoRoughness.ts'
import { MECH_SURFACE_ROUGHNESS_SIZE_MATRIXS } from './style.ts'

/**
 * There is no `fontSize` here, so a symbol without a height of its own gets the one that `geo`
 * finds.
 */
export const defaultRoughness: RoughnessData = {
  basicSymbol: 'MRR',
  otherSymbol: 'NONE',
  requiredValue: '',
  textureSymbol: 'None',
  textureValue: '',
  processingMethod: '',
  processingMargin: '',
  minimumValue: '',
  maximumValue: '',
  isLeaderType: false,
}
const OWN_STYLE = 'customedProps.style.'
const OFFSET_LENGTH = 'customedProps.offsetLen'
const FONT_SIZE = 'customedProps.data.fontSize'
/**
 * Each name is both a key of `data` and the end of a message id, so a new one needs a label too.
 */
const texts = ['requiredValue', 'processingMethod', 'processingMargin', 'minimumValue', 'maximumValue', 'textureValue']

/** How smooth a surface has to be, and how it gets so. */
export class DbMechSurfaceRoughness extends DbSymbolOnCurve<RoughnessProps> {
  static override readonly typeName: string = ObjectNameEnum.SurfaceRoughness
  static override readonly defaultProps = { symbolPoint: { x: 0, y: 1 }, drawingRotate: 0, data: defaultRoughness }
  static override readonly refs: readonly RefPath[] = [
    ...DbSymbolOnCurve.refs,
    { path: 'customedProps.styleId', type: RefIdType.MSRStyle },
    { path: 'customedProps.style.styles.leaderStyleId', type: RefIdType.MLeaderStyle },
    { path: 'customedProps.style.styles.textStyleId', type: RefIdType.TextStyle },
  ]

  protected readonly offsetKeys = ['symbolPoint', 'connectBasePoint']

  /**
   * Defaults go beneath the given data key by key: `{ requiredValue: '3.2' }` keeps its value and
   * gains `basicSymbol: 'MRR'` and the rest. A key given as undefined still overrides its default.
   */
  override beforeSetAttrs(record: CustomAttrs<RoughnessProps>): CustomAttrs<RoughnessProps> {
    const filled = super.beforeSetAttrs(record)
    const { data, ...props } = filled.customedProps
    filled.customedProps = { ...props, data: { ...defaultRoughness, ...data } }
    return filled
  }

  get geo(): GeoMechSurfaceRoughness {
    return new GeoMechSurfaceRoughness(this.customedProps, this._drawing)
  }
  /**
   * Works from the given properties rather than the entity's own, so they need not be stored
   * first.
   */
  override buildTemplateEntitiesAttributes(props: RoughnessProps): TemplateRecord[] {
    return new GeoMechSurfaceRoughness(props, this._drawing).records
  }
  /**
   * A missing ratio counts as 1; a ratio of 2 scaled by 3 becomes 6.
   */
  protected override scaledProps({ ratio = 1 }: RoughnessProps, factor: number): Partial<RoughnessProps> {
    return { ratio: ratio * factor }
  }

  /** A symbol on a leader stays, and the leader goes on pointing at the surface. */
  override followCurve(curve: DbEntity, former: DbEntity): void {
    const { connectBasePoint } = this.customedProps
    // This has to be worked out before the inherited method changes the position. With the
    // position at (10, 0) and an offset of (5, 5) the symbol is at (15, 5); if the position goes
    // to (12, 0), the offset becomes (3, 5).
    const there = connectBasePoint && add(this.attrs.position, connectBasePoint)
    super.followCurve(curve, former)
    if (there)
      this.updateCustomedProps((props) => {
        props.connectBasePoint = sub(there, this.attrs.position)
      })
  }

  // ----- grips -----

  protected override get leadOffsets(): Point[] {
    // The order has to match the indexes in `moveGripPointsAt`: 0 is the position, 1 the symbol's
    // end of the leader.
    const { connectBasePoint } = this.customedProps
    return [{ x: 0, y: 0 }, ...(connectBasePoint ? [connectBasePoint] : [])]
  }

  override moveGripPointsAt(index: number, newPos: Point): void {
    // `refEnt` is left out of `props`, so dragging the tip of a leader releases it from its curve.
    // Dragging grip 1 keeps the attachment.
    const { connectBasePoint, refEnt: _left, ...props } = this.customedProps
    const { position } = this.attrs
    if (!connectBasePoint) {
      if (index === 0) this.slideTo(newPos)
    } else if (index === 0) {
      // The symbol stays, and its leader points at something else.
      const moved = sub(connectBasePoint, sub(newPos, position))
      // From position (0, 0) with offset (10, 5), a drag to (2, 1) leaves (8, 4), which is still
      // the point (10, 5).
      const customedProps = { ...props, connectBasePoint: moved } as RoughnessProps
      // Position and offset change in a single call, as either one alone would shift the symbol.
      this.replaceAttrs({ ...this.attrs, position: { x: newPos.x, y: newPos.y }, customedProps })
    } else if (index === 1)
      this.updateCustomedProps((draft) => {
        draft.connectBasePoint = sub(newPos, position)
      })
  }

  // ----- properties -----

  override getProperty(): PropertyGroup[] {
    // The same table limits what `setProperty` accepts.
    const sizes = MECH_SURFACE_ROUGHNESS_SIZE_MATRIXS.map(({ h }) => ({ value: h, label: String(h) }))
    return [
      ...super.getProperty({ withShapes: false }),
      shapeGroup([
        ...pointItems('position.x', 'position.y', 'noun.property.positionPointCoordinates', { reload: true }),
        lengthItem(OFFSET_LENGTH, 'noun.surfaceRoughness.offsetLen', { min: 0 }),
      ]),
      {
        groupIntlId: 'word.text',
        items: [
          ...texts.map((name) => ({
            name: `customedProps.data.${name}`,
            intlId: `noun.surfaceRoughness.${name}`,
            kind: 'string' as const,
          })),
          { name: FONT_SIZE, intlId: 'noun.property.textHeight', kind: 'select', options: sizes },
          {
            name: 'customedProps.styleId',
            intlId: 'word.style',
            kind: 'select',
            options: styleOptions(this._drawing.msrStyles),
          },
        ],
      },
    ]
  }

  override getPropertyByKey(key: string): unknown {
    const value = super.getPropertyByKey(key)
    // Only null and undefined count as unset; a stored 0 or empty text is returned as it is.
    if (value !== undefined && value !== null) return value
    // `customedProps.style.text.color`, for instance, is looked up as `text.color` in the resolved
    // style.
    if (key.startsWith(OWN_STYLE)) return readPath(this.geo.styleProps, key.slice(OWN_STYLE.length))
    if (key === OFFSET_LENGTH) return 2
    return key === FONT_SIZE ? this.geo.fontSize : value
  }

  override setProperty(key: string, value: unknown): void {
    const number = Number(value)
    // Written as a negation so that NaN is turned away along with negative numbers.
    if (key === OFFSET_LENGTH && !(number >= 0)) return
    // Heights must match a row exactly: 3.5 is taken, 4 is ignored.
    if (key === FONT_SIZE && !MECH_SURFACE_ROUGHNESS_SIZE_MATRIXS.some(({ h }) => h === number)) return
    super.setProperty(key, key === OFFSET_LENGTH || key === FONT_SIZE ? number : value)
  }

  // ----- comparing -----

  override checkSimilar(target: DbEntity, tf?: MatrixRecord, tol?: number): boolean {
    if (!isDbMechSurfaceRoughness(target)) return false
    // Offsets turn and scale with the matrix but must not be shifted by it, so the translation is
    // removed.
    const turn = tf && { ...tf, tx: 0, ty: 0 }
    // Two absent points match, one absent point does not. The target's point is the one
    // transformed before comparing.
    const near = (a?: Point, b?: Point, by = turn) =>
      a && b ? samePoint(a, by ? transform(b, by) : b, tol) : Boolean(a) === Boolean(b)
    const [own, its] = [this.customedProps, target.customedProps]
    // Leaves out `extendPoint`, which is compared as a point above. Two symbols without a curve
    // both yield undefined fields and so agree.
    const place = ({ id, dir, t, snapIndex }: NonNullable<RoughnessProps['refEnt']> = {}) => ({ id, dir, t, snapIndex })
    return (
      near(this.attrs.position, target.attrs.position, tf) &&
      near(own.symbolPoint, its.symbolPoint) &&
      near(own.connectBasePoint, its.connectBasePoint) &&
      near(own.refEnt?.extendPoint, its.refEnt?.extendPoint) &&
      equal(place(own.refEnt), place(its.refEnt), tol) &&
      equal(own.data, its.data, tol)
    )
  }
}

export const isDbMechSurfaceRoughness = (object: unknown): object is DbMechSurfaceRoughness =>
  object instanceof DbMechSurfaceRoughness
