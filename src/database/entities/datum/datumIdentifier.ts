/*
 * Draws a datum letter in a square or round frame, joined by a lead to the point it marks. The
 * position is the foot of the lead, and all other points are stored as offsets from it, so the
 * base class can move, turn and scale the symbol or let it follow a curve. The template is built
 * from these offsets, the font size and the style in use. Grip moves and palette edits write back
 * to the same properties.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { equal } from '#common/objects.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, samePoint, sub, transform } from '#geometry/base/vec.ts'
import { pointItems, shapeGroup } from '../base/propertyRows.ts'
import { deltaOf } from '../text/delta.ts'
import { VerticalMode } from '../text/layoutTypes.ts'
import { type DatumStyleProps, type DbDatumIdentifierStyle, getDatumIdentifierStyleCollection } from './datumStyle.ts'
import {
  calcCircleStartSymbol,
  calcLineStartGraphics,
  calcRectStartSymbol,
  getArrowTriangle,
  getEquilateralTriangle,
  pointsToLines,
  type StartGraphics,
} from './graphics.ts'
import { DbSymbolOnCurve, extensionLines, type OnCurveProps } from './symbolOnCurve.ts'

export const DatumTypeEnum = { Specify: 'specify', Any: 'any' } as const
export type DatumTypeEnum = (typeof DatumTypeEnum)[keyof typeof DatumTypeEnum]
export const DatumLeadTypeEnum = { Straight: 'straight', BrokenLine: 'brokenLine' } as const
export type DatumLeadTypeEnum = (typeof DatumLeadTypeEnum)[keyof typeof DatumLeadTypeEnum]

export interface DatumProps extends OnCurveProps {
  datumType: DatumTypeEnum
  /**
   * In this class only the similarity check reads this; the drawn lead bends wherever `linePoints`
   * has entries.
   */
  datumLeadType: DatumLeadTypeEnum
  /** Of a broken lead, behind the symbol point. */
  linePoints: Point[]
  textContent: string
  fontSize: number
}

const MAX_LETTERS = 2
const ORIGIN: Point = { x: 0, y: 0 }

/**
 * Builds the sign at the foot of the lead. When it returns `correctPt`, the lead starts there
 * instead of at the foot, so that it does not run through the sign.
 */
function startGraphics(
  p1: Point,
  p2: Point,
  size: number,
  { datumType }: DatumProps,
  style: DatumStyleProps,
): StartGraphics {
  // The type of the datum comes before the style. At font size 2 the arrow is 4 long and 1 wide at
  // its base, with its tip on the foot.
  if (datumType === DatumTypeEnum.Any) {
    const [left, right, tip] = getArrowTriangle(p1, p2, 2 * size)
    return { lines: pointsToLines([left, right, tip], true) }
  }
  if (style.startSymbolType === 'line') return calcLineStartGraphics(p1, p2, size)
  // The base of the triangle is centred on the foot. With size 2 the apex lies 1 / tan 30° ≈ 1.73
  // along the lead, and the lead begins there.
  const corners = getEquilateralTriangle(p1, p2, size)
  return { lines: pointsToLines(corners, true), correctPt: corners[2] }
}

/** The letter of a datum in its frame, at the end of a lead from the feature that it names. */
export class DbDatumIdentifier extends DbSymbolOnCurve<DatumProps> {
  static override readonly typeName: string = ObjectNameEnum.DatumIdentifier
  static override readonly defaultProps: DatumProps = {
    datumType: DatumTypeEnum.Specify,
    datumLeadType: DatumLeadTypeEnum.Straight,
    symbolPoint: ORIGIN,
    linePoints: [],
    textContent: '',
    fontSize: 2,
    drawingRotate: 0,
  }
  /**
   * A static override replaces the inherited list, so the base references have to be spread in, or
   * the link to the curve would be lost.
   */
  static override readonly refs: readonly RefPath[] = [
    ...DbSymbolOnCurve.refs,
    { path: 'customedProps.styleId', type: RefIdType.DatumIdentifierStyle },
  ]

  /**
   * `mappedOffsets` goes through these keys when the symbol turns, scales or follows its curve. A
   * new offset property must be named here, or it would stay behind.
   */
  protected readonly offsetKeys = ['symbolPoint', 'linePoints']
  /**
   * Only the font size needs the factor: the offsets are already scaled by the matrix itself.
   */
  protected override scaledProps({ fontSize }: DatumProps, factor: number): Partial<DatumProps> {
    return { fontSize: fontSize * factor }
  }

  // ----- content -----

  /** Of a letter that shows what a style looks like that nobody has stored. */
  declare shownStyle?: DbDatumIdentifierStyle

  /**
   * A preview style comes first, then the one named by `styleId`, then the standard one, then the
   * first. The collection holds at least one entry, so there is a result even if `styleId` matches
   * nothing.
   */
  get usedStyle(): DbDatumIdentifierStyle {
    if (this.shownStyle) return this.shownStyle
    const styles = getDatumIdentifierStyleCollection(this._drawing)
    const { styleId } = this.customedProps
    const standard = styles.find(({ properties }) => properties.isStandard) ?? styles[0]
    return styles.find(({ selId }) => selId === styleId) ?? standard
  }
  /**
   * The order is also that of the grips: 0 is the foot, 1 the symbol point, and the bends follow
   * from 2. `moveGripPointsAt` relies on it.
   */
  protected override get leadOffsets(): Point[] {
    return [...super.leadOffsets, ...this.customedProps.linePoints]
  }

  override buildTemplateEntitiesAttributes(props: DatumProps): TemplateRecord[] {
    const style = this.usedStyle.properties
    const { symbolPoint, linePoints, textContent, fontSize, drawingRotate } = props
    const lead = [ORIGIN, symbolPoint, ...linePoints]
    // Without a first segment there is no direction to draw a sign in, so it is left out.
    const start = samePoint(ORIGIN, symbolPoint)
      ? { lines: [] }
      : startGraphics(ORIGIN, symbolPoint, fontSize, props, style)
    // The frame continues the last segment of the lead. With a symbol point of (0, 10), no bends
    // and font size 2, the square is 4 wide, reaches from y = 10 to 14, and has the letter centred
    // at (0, 12).
    const [p1, p2] = lead.slice(-2)
    const frame = (style.symbolType === 'circle' ? calcCircleStartSymbol : calcRectStartSymbol)(p1, p2, 2 * fontSize)
    return [
      ...extensionLines(props),
      ...start.lines,
      ...pointsToLines([start.correctPt ?? ORIGIN, ...lead.slice(1)]),
      ...frame.lines,
      {
        typeName: ObjectNameEnum.MultiText,
        position: frame.center,
        rotate: drawingRotate,
        alignment: 'middle',
        verticalMode: VerticalMode.middle,
        delta: deltaOf(textContent),
        fontSize,
        fontFamily: 'simsun',
        widthFactor: 0.667,
      },
    ]
  }

  // ----- grips and properties -----

  override moveGripPointsAt(index: number, newPos: Point): void {
    if (index === 0) this.slideTo(newPos)
    else if (index === 1) {
      // On a curve, `leadTo` also moves the foot, so the bends are first noted in absolute
      // coordinates. If the foot goes from (0, 0) to (3, 0), a bend at (5, 10) is afterwards
      // stored as (2, 10).
      const { position } = this.attrs
      const bends = this.customedProps.linePoints.map((offset) => add(position, offset))
      this.leadTo(newPos)
      // What lies behind the moved point stays.
      this.updateCustomedProps((props) => {
        props.linePoints = bends.map((point) => sub(point, this.attrs.position))
      })
    } else if (index < this.leadOffsets.length) {
      // The first two grips are not in `linePoints`, hence the shift by 2. Indices past the last
      // bend do nothing.
      const offset = sub(newPos, this.attrs.position)
      this.updateCustomedProps((props) => {
        props.linePoints[index - 2] = offset
      })
    }
  }

  override getProperty(): PropertyGroup[] {
    const options = getDatumIdentifierStyleCollection(this._drawing).map(({ id, properties }) => ({
      // One that is stored nowhere is the style of letters that name none.
      value: id ?? '',
      label: properties.name,
    }))
    return [
      ...super.getProperty({ withShapes: false }),
      shapeGroup([
        ...pointItems('position.x', 'position.y', 'noun.property.positionPointCoordinates', { reload: true }),
        { name: 'customedProps.textContent', intlId: 'noun.datumSymbol.datumTextContent', kind: 'string' },
        { name: 'customedProps.styleId', intlId: 'word.style', kind: 'select', options },
      ]),
    ]
  }
  /**
   * Shows the style that is really drawn, even if `styleId` is empty or matches none. The empty
   * string agrees with the option offered for a style that is not stored.
   */
  override getPropertyByKey(key: string): unknown {
    return key === 'customedProps.styleId' ? (this.usedStyle.id ?? '') : super.getPropertyByKey(key)
  }
  /**
   * Cuts typed text to two characters, so 'ABC' becomes 'AB', and null or undefined becomes an
   * empty text.
   */
  override setProperty(key: string, value: unknown): void {
    super.setProperty(key, key === 'customedProps.textContent' ? String(value ?? '').slice(0, MAX_LETTERS) : value)
  }

  /**
   * Tells whether the target, once moved by `tf`, looks like this symbol. The position takes the
   * whole matrix, while the offsets take it without its translation, since they are relative to
   * the position.
   */
  override checkSimilar(target: DbEntity, tf?: MatrixRecord, tol?: number): boolean {
    if (!isDbDatumIdentifier(target)) return false
    const turn = tf && { ...tf, tx: 0, ty: 0 }
    const near = (a: Point, b: Point, by = turn) => samePoint(a, by ? transform(b, by) : b, tol)
    const [own, its] = [this.customedProps, target.customedProps]
    const keys = ['datumType', 'datumLeadType', 'textContent', 'styleId'] as const
    return (
      near(this.attrs.position, target.attrs.position, tf) &&
      keys.every((key) => own[key] === its[key]) &&
      equal(own.fontSize, its.fontSize, tol) &&
      this.leadOffsets.length === target.leadOffsets.length &&
      this.leadOffsets.every((offset, i) => near(offset, target.leadOffsets[i]))
    )
  }
}

/**
 * Defined after the class that uses it, which works because `checkSimilar` is not run until the
 * module has loaded.
 */
export const isDbDatumIdentifier = (object: unknown): object is DbDatumIdentifier => object instanceof DbDatumIdentifier
