/*
 * Implements a text of many lines whose content is a list of runs, stored as JSON text in delta.
 * beforeSetAttrs fills gaps in the attributes, and later changes go through updateAttrs, which
 * moves the position when the alignment changes. Size has its own path, setFontSize, because runs
 * may carry sizes that must be converted along with it. Placement and letter frames are worked out
 * from the laid-out text without rotation and turned afterwards.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { FormatOptions, PenRecord, PropertyGroup } from '#database/core/objects/properties.ts'
import { applyRecipe, type Recipe } from '#database/core/objects/record.ts'
import { toRadian } from '#geometry/base/angle.ts'
import { GeoComparison } from '#geometry/curve/comparison.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, rotateVector, transform } from '#geometry/base/vec.ts'
import { angleItem, lengthItem, sizeItem } from '../base/propertyRows.ts'
import { type BaseTextAttrs, DbBaseText, type TextSearchResult } from '../text/baseText.ts'
import { replaceTextContent, symbolReplace } from '../text/controlCodes.ts'
import {
  type Alignment,
  type Delta,
  deltaEqual,
  getDelta,
  NO_CONTENT,
  recolorDelta,
  scaleDelta,
  type TextRun,
} from '../text/delta.ts'
import { VerticalMode } from '../text/layoutTypes.ts'

export interface MultiTextAttrs extends BaseTextAttrs {
  /** The content as JSON text. */
  delta: string
  /**
   * May be 0 or missing; getFontSize then looks to the style.
   */
  fontSize: number
  /** Degrees. */
  rotate: number
  width: number
  /**
   * Tells which part of the frame's width the position marks: its left edge, its middle or, with
   * 'end', its right edge.
   */
  alignment: Alignment
  verticalMode: number
  lineSpacingFactor: number
  /** Name of the style. */
  textStyle?: string
  /** 1 from left to right, 3 from top to bottom; by style without one. */
  flowDirection?: number
}

/**
 * Just what the placement methods need, so that they accept the old attributes as well as the
 * coming ones.
 */
type Anchor = Pick<MultiTextAttrs, 'alignment' | 'verticalMode'>

const BY_STYLE = 5
const DOWNWARDS = 3
const FALLBACK_SIZE = 2.5
/** Letters are picked a little beside their frames, too. */
const PICK_MARGIN = 0.2

export const DEFAULT_MULTITEXT_ATTRS = {
  delta: NO_CONTENT,
  alignment: 'start',
  verticalMode: VerticalMode.bottom,
  fontFamily: 'simsun',
  fontSize: FALLBACK_SIZE,
  lineSpacingFactor: 1,
  widthFactor: 1,
  width: 0,
  rotate: 0,
} as const

/** A text of many lines whose letters may each look different. */
export class DbMultiText extends DbBaseText<MultiTextAttrs> {
  static override readonly typeName: string = ObjectNameEnum.MultiText
  static override readonly drawingAttributeName: string = 'multiTexts'

  /**
   * The imported functions, offered on the class as well. The method getDelta below shares a name
   * with one of them; inside it the bare name means the import.
   */
  static readonly getDelta = getDelta
  static readonly scaleDelta = scaleDelta
  static readonly replaceTextContent = replaceTextContent

  /**
   * Works on the given object in place and returns that same object. Since ||= also replaces 0 and
   * empty text, a lineSpacingFactor of 0 becomes 1. fontSize isn't filled in here.
   */
  override beforeSetAttrs(attrs: MultiTextAttrs): MultiTextAttrs {
    super.beforeSetAttrs(attrs)
    attrs.delta ||= NO_CONTENT
    attrs.width ||= 0
    attrs.alignment ||= 'start'
    attrs.verticalMode ||= VerticalMode.bottom
    attrs.rotate ||= 0
    attrs.lineSpacingFactor ||= 1
    // Cuts at the first dot, so 'a.b.shx' becomes 'a'.
    if (attrs.bigFontFileName?.includes('.')) attrs.bigFontFileName = attrs.bigFontFileName.split('.', 1)[0]
    return attrs
  }

  // ----- content -----

  protected getContent(): Delta {
    return this.attrs.delta
  }
  getDelta(): TextRun[] {
    return getDelta(this.attrs.delta)
  }
  /** What a reader sees. */
  getNormalString(): string {
    const text = symbolReplace(this.parseText())
    // Text made only of white space, such as two line breaks, shrinks to one space, while empty
    // text stays empty.
    return text && !text.trim() ? ' ' : text
  }
  getTextContent(): string {
    return this.getNormalString()
  }

  getTextsBySearch(searchText: string): TextSearchResult[] {
    const text = this.getNormalString()
    // Upper and lower case count as different, and an empty search text matches. However often the
    // words occur, the text gives a single result.
    if (!text.includes(searchText)) return []
    const id = this.selId
    return [{ canEdit: true, objectId: id, textId: id, objectType: 'text', text, textBBox: this.bbox() }]
  }

  // ----- how it stands -----

  getAngle(): number {
    return this.attrs.rotate
  }
  protected setAngle(attrs: MultiTextAttrs, rotate: number): MultiTextAttrs {
    return { ...attrs, rotate }
  }
  getFontSize(): number {
    // Its own size comes first, then that of its style, then 2.5; a 0 at either step passes on to
    // the next.
    return this.attrs.fontSize || this.getTextStyleById(this.attrs.textStyleId).attrs.textSize || FALLBACK_SIZE
  }
  getIsSingle(): boolean {
    return false
  }
  getVertical(): boolean {
    const { flowDirection, textStyleId } = this.attrs
    // 3 is vertical and any other direction given is not; 5, 0 or a missing value leaves the
    // choice to the style.
    if (flowDirection && flowDirection !== BY_STYLE) return flowDirection === DOWNWARDS
    return this.getTextStyleById(textStyleId).attrs.vertical === true
  }

  setFontSize(value: number): void {
    const old = this.getFontSize()
    // Stops when the ratio is zero, negative or not a number, which also keeps NaN from unreadable
    // input out of the attributes.
    if (!(value / old > 0)) return
    const runs = this.getDelta().map(({ insert, attributes }) => {
      if (!attributes?.fontSize) return { insert, ...(attributes && { attributes }) }
      const { fontSize, ...rest } = attributes
      // Turns a run's own size into a factor of the old text size. With an old size of 5, a run of
      // size 10 gets height 2, multiplied by any height it had, and from then on follows the
      // text's size.
      return { insert, attributes: { ...rest, height: (fontSize / old) * (attributes.height || 1) } }
    })
    this.updateAttrs((draft) => {
      draft.delta = JSON.stringify(runs)
      draft.fontSize = value
    })
  }

  protected scaledAttrs(scale: number): Partial<MultiTextAttrs> {
    const { fontSize, width, delta } = this.attrs
    return {
      fontSize: (fontSize || this.getFontSize()) * scale,
      width: width * scale,
      delta: delta.includes('"fontSize"') ? JSON.stringify(scaleDelta(delta, scale)) : delta,
    }
  }

  // ----- the position in the box -----

  /** How far the upper edge stands above the position. */
  private riseOf(verticalMode: number): number {
    // For a height of 10 with 2 hanging below the last line, the rise is 0 at the top, 6 in the
    // middle and 10 for other modes.
    if (verticalMode === VerticalMode.top) return 0
    const { height } = this
    if (verticalMode !== VerticalMode.middle) return height
    // What hangs below the last line doesn't count for the middle.
    return (height + (this.getTextLayout().at(-1)?.overstepBaselineDistance ?? 0)) / 2
  }

  /**
   * Rotation is left out here. With the position at (10, 5), a width of 8, 'middle' and the top
   * mode, the result is (6, 5).
   */
  getUpLeftPoint({ alignment, verticalMode }: Anchor): Point {
    const { x, y } = this.attrs.position
    const width = this.frameWidth
    return {
      x: x - (alignment === 'middle' ? width / 2 : alignment === 'end' ? width : 0),
      y: y + this.riseOf(verticalMode),
    }
  }

  /**
   * The reverse of getUpLeftPoint: with the same anchor it leads back to the position. Both use
   * the present width and height of the text.
   */
  getAlignmentNewPoint(upLeft: Point, { alignment, verticalMode }: Anchor): Point {
    const width = this.frameWidth
    return {
      x: upLeft.x + (alignment === 'middle' ? width / 2 : alignment === 'end' ? width : 0),
      y: upLeft.y - this.riseOf(verticalMode),
    }
  }

  /** With another alignment the letters stay where they are, and the position moves. */
  override updateAttrs(recipe: Recipe<MultiTextAttrs>, skipNotifyChanged?: boolean): void {
    const { attrs } = this
    const next = applyRecipe(attrs, recipe)
    const turned = next.alignment !== attrs.alignment || next.verticalMode !== attrs.verticalMode
    // The position is compared by identity: a recipe that sets a new one has placed the text
    // itself, and nothing is added to that.
    if (!turned || next.position !== attrs.position || !attrs.position) {
      this.replaceAttrs(next, skipNotifyChanged)
      return
    }
    // Must run before replaceAttrs, while the measured frame is still that of the old attributes.
    const { x, y } = this.getAlignmentNewPoint(this.getUpLeftPoint(attrs), next)
    // The shift is found for a level text and then turned by the old angle. From 'start' to 'end'
    // with width 8 it is (8, 0), which at 90 degrees becomes (0, 8).
    const shift = rotateVector({ x: x - attrs.position.x, y: y - attrs.position.y }, toRadian(attrs.rotate))
    this.replaceAttrs({ ...next, position: add(attrs.position, shift) }, skipNotifyChanged)
  }

  // ----- frames -----

  /** The frame of each letter in the drawing. */
  getCharBboxArray(): Point[][] {
    const { minY, maxY } = this.getOriginBbox()
    const matrix = this.getMatrix()
    return this.getTextLayout().flatMap(({ letters }) =>
      letters.map(({ x, width }) => {
        // The margin is added on the right and below only: a letter at x 3 with width 2 reaches to
        // 5.2. It comes before the matrix, so it turns with the text.
        const [right, bottom] = [x + width + PICK_MARGIN, minY - PICK_MARGIN]
        const corners = [
          { x, y: maxY },
          { x, y: bottom },
          { x: right, y: bottom },
          { x: right, y: maxY },
        ]
        return corners.map((p) => transform(p, matrix))
      }),
    )
  }

  // ----- likeness, painter, print -----

  override checkSimilar(target: DbEntity, tf?: MatrixRecord, tol = 1e-6): boolean {
    // The target is taken for a multi-line text without a test, so callers must pass one. Frame
    // width and alignment play no part in the comparison.
    const [a, b] = [this.attrs, target.attrs as MultiTextAttrs]
    // Undefined numbers count as 0, so a missing widthFactor doesn't equal 1.
    const near = (m = 0, n = 0) => GeoComparison.numberEqual(m, n, tol)
    return (
      near(a.fontSize, b.fontSize) &&
      near(a.widthFactor, b.widthFactor) &&
      near(a.rotate, b.rotate) &&
      GeoComparison.pointEqual(b.position, a.position, tf, tol) &&
      deltaEqual(a.delta, b.delta)
    )
  }

  override format(baseModel: DbEntity, options?: FormatOptions): void {
    super.format(baseModel, options)
    if (!isDbMultiText(baseModel) || options?.setText === false) return
    const { textStyleId, textStyle, alignment, rotate, flowDirection, verticalMode } = baseModel.attrs
    // Content and frame width stay its own. As the recipe leaves the position alone, updateAttrs
    // moves it when the alignment changes.
    this.updateAttrs((draft) => {
      Object.assign(draft, { textStyleId, textStyle, alignment, rotate, flowDirection, verticalMode })
    })
    // Goes through setFontSize rather than the recipe above, so that sizes of single runs keep
    // their proportion to the text.
    this.setFontSize(baseModel.getFontSize())
  }

  override updatePrintPreviewAttrs(style: PenRecord, hasLineweight: boolean, lineType: string): void {
    super.updatePrintPreviewAttrs(style, hasLineweight, lineType)
    this.updateAttrs((draft) => {
      // Reads the color after the base class has applied the pen, and passes true for
      // skipNotifyChanged, unlike settingColor.
      draft.delta = JSON.stringify(recolorDelta(draft.delta, this.color))
    }, true)
  }

  /**
   * Sets the color on the text and in its runs within one update.
   */
  settingColor(color: string): void {
    this.updateAttrs((draft) => {
      draft.color = color
      draft.delta = JSON.stringify(recolorDelta(draft.delta, color))
    })
  }

  // ----- properties -----

  override getProperty(): PropertyGroup[] {
    // The names of the rows are the keys that getPropertyByKey and setProperty receive.
    return [
      ...super.getProperty(),
      {
        groupIntlId: 'word.text',
        items: [
          { name: 'delta-text', intlId: 'noun.property.textContent', kind: 'text', disabled: true },
          ...this.placementItems(),
          sizeItem('fontSize', 'noun.property.textHeight'),
          angleItem('rotate', 'noun.angular', { intlParams: { upper: true } }),
          { name: 'lineSpacingFactor', intlId: 'noun.property.lineSpacing', kind: 'number' },
          lengthItem('width', 'noun.property.textFrameWidth'),
          { name: 'widthFactor', intlId: 'noun.property.widthFactor', kind: 'number' },
          {
            name: 'flowDirection',
            intlId: 'word.direction',
            kind: 'select',
            options: [
              { value: 1, labelIntlId: 'noun.flowDirection.across' },
              { value: DOWNWARDS, labelIntlId: 'noun.flowDirection.down' },
              { value: BY_STYLE, labelIntlId: 'noun.flowDirection.byStyle' },
            ],
          },
          { name: 'customedProps.forceSliceLine', intlId: 'noun.property.forceSliceLine', kind: 'switch' },
        ],
      },
      this.getPropertyGroupForGeometric(),
    ]
  }

  override getPropertyByKey(key: string): unknown {
    const { attrs } = this
    switch (key) {
      case 'flowDirection':
        // A missing direction is shown as 5, so that the select finds its 'by style' option.
        return attrs.flowDirection ?? BY_STYLE
      case 'upsideDown':
      case 'backwards':
        return attrs[key] ?? false
      default:
        return super.getPropertyByKey(key)
    }
  }

  override setProperty(key: string, value: unknown): void {
    // The size takes the path that converts the runs, and input that isn't a number changes
    // nothing there. 'delta-text' is for display only, so setting it is ignored.
    if (key === 'fontSize') this.setFontSize(Number(value))
    else if (key !== 'delta-text') super.setProperty(key, value)
  }
}

export const isDbMultiText = (object: unknown): object is DbMultiText => object instanceof DbMultiText
