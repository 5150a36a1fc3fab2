/*
 * Turns the parameters of a surface roughness symbol into plain records of lines, circles, texts
 * and leaders. Style and text height are settled first, since all measures follow from the height
 * h and the stroke width d. The symbol is then laid out upright with its tip at the origin, and
 * records scales, turns and moves it into place. It ends up either on a curve, with extension
 * lines, or at the end of a leader. Nothing is added to the drawing here; temporary texts serve to
 * measure widths.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { objectReplaceForRead } from '#common/objects.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { normalizeDegrees, toDegree, toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, mul, rotateVector } from '#geometry/base/vec.ts'
import { pointsToLines } from '../datum/graphics.ts'
import { extensionLines, type OnCurveProps } from '../datum/symbolOnCurve.ts'
import type { DbMultiText } from '../multiText/multiText.ts'
import { HorizontalAttachType } from '../mleader/style.ts'
import { deltaOf } from '../text/delta.ts'
import { VerticalMode } from '../text/layoutTypes.ts'
import {
  deafultStyle,
  type DbMSRStyle,
  MECH_SURFACE_ROUGHNESS_SIZE_MATRIXS,
  type RoughnessOverrides,
  type RoughnessStyleProps,
  type SizeRow,
} from './style.ts'

/**
 * NORMAL draws the two legs alone, MRR closes them with a bar on top and NRM puts a circle between
 * them.
 */
export const MechSurfaceRoughnessBasicSymbol = { NORMAL: 'NORMAL', MRR: 'MRR', NRM: 'NRM' } as const
export const MechSurfaceRoughnessOtherSymbol = { NONE: 'NONE', CIRCLE: 'CIRCLE' } as const
/**
 * Parallel and Vertical are drawn as lines, the others except None as a letter from lays.
 */
export const MechSurfaceRoughnessTextureSymbol = {
  None: 'None',
  Parallel: 'Parallel',
  Vertical: 'Vertical',
  Angle: 'Angle',
  Multi: 'Multi',
  Annular: 'Annular',
  Mirror: 'Mirror',
  Bulge: 'Bulge',
} as const

/**
 * An empty string leaves out the text concerned.
 */
export interface RoughnessData {
  basicSymbol: keyof typeof MechSurfaceRoughnessBasicSymbol
  otherSymbol: keyof typeof MechSurfaceRoughnessOtherSymbol
  requiredValue: string
  /** How the marks of the tool run. */
  textureSymbol: keyof typeof MechSurfaceRoughnessTextureSymbol
  textureValue: string
  processingMethod: string
  processingMargin: string
  minimumValue: string
  maximumValue: string
  /** The symbol stands at the end of a leader. */
  isLeaderType: boolean
  /**
   * Goes before the height of the style; 0 counts as not given.
   */
  fontSize?: number
}

export interface RoughnessProps extends OnCurveProps {
  /** Where the leader ends and the symbol stands. */
  connectBasePoint?: Point
  /** How far the curve's extension runs past the symbol. */
  offsetLen?: number
  style?: RoughnessOverrides
  /** How much larger than its style says: on paper it is as large at any scale of the plan. */
  ratio?: number
  data: RoughnessData
}

/** Letters of the lays that have one. */
const lays: Partial<Record<RoughnessData['textureSymbol'], string>> = {
  Angle: 'X',
  Multi: 'M',
  Annular: 'C',
  Mirror: 'R',
  Bulge: 'P',
}
/**
 * The tip of the symbol, where its legs meet, and also the point its leader starts from.
 */
const ORIGIN: Point = { x: 0, y: 0 }
/**
 * Default for offsetLen, before scaling.
 */
const OFFSET = 2
const LEADER_TEXT = 4
/** Long enough for a leader to rise beside the symbol. */
const LANDING = 4
/**
 * Rise of a leg at 60 degrees, about 1.732. Dividing a height by it gives how far the leg has
 * moved sideways.
 */
const SLOPE = Math.tan(Math.PI / 3)

type TextRecord = TemplateRecord & {
  customedProps: { name: string }
  position: Point
  alignment: string
  verticalMode: VerticalMode
}

/** Makes the symbol from its parameters. Everything is built upright at the origin, then turned and moved in place. */
export class GeoMechSurfaceRoughness {
  constructor(
    readonly props: RoughnessProps,
    private readonly drawing: DbDrawing,
  ) {}

  // ----- style -----

  get styleProps(): RoughnessStyleProps {
    // Three layers follow one another: the defaults, the named style if the drawing has it, and
    // the symbol's own overrides.
    const { style, styleId } = this.props
    const named = this.drawing.msrStyles.find(({ selId }) => selId === styleId) as DbMSRStyle | undefined
    return objectReplaceForRead(objectReplaceForRead(deafultStyle.properties, named?.attrs.properties), style)
  }

  /** A height of 0 is the first one that isn't smaller than that of the text style. */
  get textStyle(): RoughnessStyleProps['text'] {
    const { text, styles } = this.styleProps
    if (text.fontSize) return text
    // A missing text style or a size that is no number becomes 0, which leads to the default
    // height below.
    const styled = Number(this.drawing.getTextStyleById(styles.textStyleId)?.attrs.textSize) || 0
    // A size above the last row finds none, and the default height applies as well.
    const row = styled ? MECH_SURFACE_ROUGHNESS_SIZE_MATRIXS.find(({ h }) => h >= styled) : undefined
    return { ...text, fontSize: row?.h ?? deafultStyle.properties.text.fontSize }
  }
  get fontSize(): number {
    return this.props.data.fontSize || this.textStyle.fontSize
  }
  private get row(): SizeRow {
    const { fontSize } = this
    // The match is exact. A height without a row gets a tenth of itself as d, so 6 would give 0.6.
    return MECH_SURFACE_ROUGHNESS_SIZE_MATRIXS.find(({ h }) => h === fontSize) ?? { h: fontSize, d: fontSize / 10 }
  }
  private get scale(): number {
    // A factor of 0 or none counts as 1, so the symbol can't shrink to nothing. A dimension scale
    // of 2 and a ratio of 50 make 100.
    return (this.styleProps.scale.dimension || 1) * (this.props.ratio || 1)
  }

  // ----- lines -----

  convertSymbolAttrs({ d }: SizeRow, record: TemplateRecord): TemplateRecord {
    const { lineType, lineWeight, color } = this.styleProps.symbol
    // The width falls back to d in hundredths, so 0.35 becomes 35; a lineWeight of 0 is kept, as
    // ?? replaces just null and undefined.
    return { ...record, lineType: lineType || 'Continuous', lineWeight: lineWeight ?? Math.round(d * 100), color }
  }

  /**
   * The mark fills a square of side h whose lower left corner is at; its value follows 2 * d to
   * the right.
   */
  private lay({ h, d }: SizeRow, at: Point): TemplateRecord[] {
    const { textureSymbol, textureValue } = this.props.data
    const right = { x: at.x + h + 2 * d, y: at.y }
    const value = this.text('textureValue', textureValue, right, 'start', VerticalMode.bottom)
    const line = (x1: number, y1: number, x2: number, y2: number) =>
      pointsToLines([add(at, { x: x1, y: y1 }), add(at, { x: x2, y: y2 })])
    if (textureSymbol === 'Parallel')
      return [...line(0, h / 3, h, h / 3), ...line(0, (2 * h) / 3, h, (2 * h) / 3), ...value]
    if (textureSymbol === 'Vertical') return [...line(0, 0, h, 0), ...line(h / 2, 0, h / 2, h), ...value]
    // None has no letter, and the empty string makes no record.
    return [...this.text('textureSymbol', lays[textureSymbol] ?? '', at, 'start', VerticalMode.bottom), ...value]
  }

  // ----- texts -----

  private text(
    name: string,
    value: string,
    position: Point,
    alignment: string,
    verticalMode: VerticalMode,
  ): TextRecord[] {
    // Callers spread the result, so an empty list simply drops the text.
    if (!value) return []
    const { color, lineWeight } = this.textStyle
    const { textStyleId } = this.styleProps.styles
    // Position, size and angle are those of the upright symbol; placedText replaces them later.
    return [
      {
        typeName: ObjectNameEnum.MultiText,
        customedProps: { name },
        forceSliceLine: true,
        delta: deltaOf(value),
        position,
        alignment,
        verticalMode,
        rotate: 0,
        fontSize: this.fontSize,
        color,
        lineWeight,
        ...(textStyleId && { textStyleId }),
      },
    ]
  }
  private widthOf(records: readonly TextRecord[]): number {
    // The texts are measured by making temporary entities. The leading 0 covers an empty list, for
    // which Math.max would give -Infinity.
    return Math.max(
      0,
      ...records.map((record) => this.drawing.createTempEntity<DbMultiText>(ObjectNameEnum.MultiText, record).width),
    )
  }

  /** `lPt` is the upper end of the short leg, `tPt` that of the long one. */
  buildTextsByMatrix({ h, d }: SizeRow, lPt: Point, tPt: Point): TextRecord[] {
    const { requiredValue, processingMethod, processingMargin, minimumValue, maximumValue } = this.props.data
    // Keeps small symbols readable: a d of 0.35 gives 0.7, one of 0.2 is raised to 0.5.
    const gap = Math.max(2 * d, 0.5)
    // Starts from the mirrored end of the short leg and goes back left. With h 3.5 and d 0.35 the
    // leg ends at (-2.83, 4.9), so the limits are centred at about (1.08, 5.95).
    const limits = { x: -lPt.x - Math.max(5 * d, 1.5), y: lPt.y + 3 * d }
    // The upper limit moves up one row when there is a lower one, here by 3.5 + 1.05 = 4.55;
    // otherwise it takes the lower place itself.
    const above = { x: limits.x, y: limits.y + (minimumValue ? h + 3 * d : 0) }
    // The value hangs below the bar at tPt and the method stands above it, both beginning at the
    // upper end of the long leg.
    return [
      ...this.text('requiredValue', requiredValue, { x: tPt.x, y: tPt.y - gap }, 'start', VerticalMode.top),
      ...this.text('processingMethod', processingMethod, { x: tPt.x, y: tPt.y + gap }, 'start', VerticalMode.bottom),
      ...this.text(
        'processingMargin',
        processingMargin,
        { x: lPt.x - 2 * d, y: (lPt.y - h) / 2 },
        'end',
        VerticalMode.bottom,
      ),
      ...this.text('minimumValue', minimumValue, limits, 'middle', VerticalMode.bottom),
      ...this.text('maximumValue', maximumValue, above, 'middle', VerticalMode.bottom),
    ]
  }

  // ----- the whole -----

  private get upright(): { lines: TemplateRecord[]; texts: TextRecord[] } {
    const { row } = this
    const { h, d } = row
    const { basicSymbol, otherSymbol } = this.props.data
    // For h 3.5 the legs rise to 4.9 and 10.5, which puts their ends at about (-2.83, 4.9) and
    // (6.06, 10.5).
    const [short, long] = [1.4 * h, 3 * h]
    const lPt = { x: -short / SLOPE, y: short }
    const tPt = { x: long / SLOPE, y: long }
    const texts = this.buildTextsByMatrix(row, lPt, tPt)
    // These two texts share the bar at the long leg. It is as long as the wider one plus 2 * d and
    // is left out without them.
    const written = texts.filter(
      ({ customedProps: { name } }) => name === 'requiredValue' || name === 'processingMethod',
    )
    const lay = this.lay(row, { x: short / SLOPE + 4 * d, y: 0 })
    // Legs and bar form an equilateral triangle of height short. The NRM circle, with a third of
    // that as radius and its centre two thirds up, touches both legs and the line where the bar
    // would be.
    const lines: TemplateRecord[] = [
      ...pointsToLines([lPt, ORIGIN, tPt]),
      ...(basicSymbol === 'MRR' ? pointsToLines([lPt, { x: -lPt.x, y: short }]) : []),
      ...(basicSymbol === 'NRM'
        ? [{ typeName: ObjectNameEnum.Circle, cx: 0, cy: (2 * short) / 3, radius: short / 3 }]
        : []),
      ...(otherSymbol === 'CIRCLE' ? [{ typeName: ObjectNameEnum.Circle, cx: tPt.x, cy: tPt.y, radius: 4 * d }] : []),
      ...(written.length ? pointsToLines([tPt, { x: tPt.x + this.widthOf(written) + 2 * d, y: tPt.y }]) : []),
      ...lay.filter(({ typeName }) => typeName !== ObjectNameEnum.MultiText),
    ]
    // The letters of the lay are kept apart from its lines, because convertSymbolAttrs would give
    // them the colour and weight of the symbol's strokes.
    const letters = lay.filter(({ typeName }) => typeName === ObjectNameEnum.MultiText) as TextRecord[]
    return { lines: lines.map((line) => this.convertSymbolAttrs(row, line)), texts: [...texts, ...letters] }
  }

  /** From the surface to a symbol that stands apart from it. */
  buildLeaderEntities(basePoint: Point, landingGap = LANDING): TemplateRecord[] {
    const { styles, symbol } = this.styleProps
    // A negative gap tells the side: the connection moves left by LEADER_TEXT, and the leader gets
    // the absolute value. A base of (10, 5) with a gap of -4 connects at (6, 5) with a gap of 4.
    const shifted = landingGap < 0 ? { x: basePoint.x - LEADER_TEXT, y: basePoint.y } : basePoint
    const { BOTTOM_OF_THE_FIRST_ROW: end } = HorizontalAttachType
    return [
      {
        typeName: ObjectNameEnum.MLeader,
        rotate: 0,
        leaders: [[[ORIGIN]]],
        conectBasePoint: shifted,
        textContent: '',
        color: symbol.color,
        ...(styles.leaderStyleId && { styleId: styles.leaderStyleId }),
        leaderInfo: {
          leaderStructure: { landingGap: Math.abs(landingGap), scale: this.scale },
          // The symbol stands on the end of its leader, without the gap before a text.
          leaderContent: {
            textHeight: LEADER_TEXT,
            landingGap: 0,
            leftConnectAttachment: end,
            rightConnectAttachment: end,
          },
        },
      },
    ]
  }

  get records(): TemplateRecord[] {
    const { props, scale } = this
    const { symbolPoint, connectBasePoint, offsetLen = OFFSET, drawingRotate } = props
    const { lines, texts } = this.upright
    // The presence of connectBasePoint decides between leader and curve.
    const isLeader = connectBasePoint !== undefined
    // On a curve symbolPoint serves as the direction in which the symbol stands up. The upright
    // symbol already points to 90 degrees, hence the subtraction: (0, 5) gives no turn, (5, 0) a
    // quarter turn clockwise.
    const turn = isLeader ? toRadian(drawingRotate) : Math.atan2(symbolPoint.y, symbolPoint.x) - Math.PI / 2
    const base = connectBasePoint ?? ORIGIN
    // Scaling and turning have to come before the move, as both work about the symbol's tip at the
    // origin.
    const carry = (point: Point) => add(base, rotateVector(mul(point, scale), turn))
    // Leader and extension lines don't pass through carry; they receive the base point and the
    // scale directly.
    return [
      ...(isLeader ? this.buildLeaderEntities(base) : extensionLines(props, offsetLen * scale)),
      ...lines.map((line) => placedLine(line, carry, scale)),
      ...texts.map((text) => placedText(text, carry, scale, toDegree(turn))),
    ]
  }
}

/**
 * Since carry maps points alone, a circle's radius is scaled separately. A record that is no
 * circle has to be a line with x1, y1, x2 and y2.
 */
function placedLine(record: TemplateRecord, carry: (point: Point) => Point, scale: number): TemplateRecord {
  if (record.typeName === ObjectNameEnum.Circle) {
    const { x: cx, y: cy } = carry({ x: record.cx, y: record.cy })
    return { ...record, cx, cy, radius: record.radius * scale }
  }
  const [a, b] = [carry({ x: record.x1, y: record.y1 }), carry({ x: record.x2, y: record.y2 })]
  return { ...record, x1: a.x, y1: a.y, x2: b.x, y2: b.y }
}

/**
 * A half turn makes a text run back over its position, so start and end swap to keep it on the
 * same side.
 */
const otherWay: Record<string, string> = { start: 'end', end: 'start', middle: 'middle' }

/** What would stand on its head is turned about its own place. */
function placedText(text: TextRecord, carry: (point: Point) => Point, scale: number, degrees: number): TemplateRecord {
  const rotate = normalizeDegrees(degrees)
  const placed = { ...text, position: carry(text.position), fontSize: text.fontSize * scale, rotate }
  // The margin of 0.001 absorbs rounding, so a text at 90 degrees stays while one at 270 is turned
  // to 90. Vertical texts thus read the same way.
  if (rotate <= 90.001 || rotate > 270.001) return placed
  // Mirrors the vertical mode about 2, so 1 and 3 swap; without this the text would land on the
  // other side of its position.
  const verticalMode = 4 - text.verticalMode
  // At 200 degrees the text is set at 380, which is 20, and its start becomes its end.
  return { ...placed, rotate: normalizeDegrees(rotate + 180), alignment: otherWay[text.alignment], verticalMode }
}
