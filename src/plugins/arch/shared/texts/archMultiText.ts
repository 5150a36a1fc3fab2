/*
 * Adds lines to the single building text: a width at which they break, a spacing between them and
 * an alignment written as a word. The parameters stay in paper sizes; building the content
 * multiplies the width by the output scale and leaves the rest to the shared layout, which yields
 * one multi text record. The second grip, the property rows and the panel edit write these
 * parameters back. A width of 0 or none means unbroken lines, and the grip then takes its place
 * from the drawn text.
 */
import { aboveZero } from '#database/entities/base/propertyRows.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { FormatOptions, PropertyGroup } from '#database/core/objects/properties.ts'
import type { TextSearchResult } from '#database/entities/text/baseText.ts'
import type { Point } from '#geometry/base/types.ts'
import { ArchType } from '../names.ts'
import { DbArchText, isDbArchText } from './archText.ts'
import { type ArchTextProps, GeoArchText } from './layout.ts'

export const ArchMultiTextAlign = { LEFT: 'LEFT', CENTER: 'CENTER', RIGHT: 'RIGHT' } as const
export type ArchMultiTextAlign = keyof typeof ArchMultiTextAlign

export interface ArchMultiTextProps extends ArchTextProps {
  textAlign?: ArchMultiTextAlign
  /** Where lines are broken, on paper; 0 for nowhere. */
  width?: number
  /** What lines stand further apart than they must. */
  lineSpacingFactor?: number
  /** As wide as its longest line. */
  adapteText?: boolean
  forceSliceLine?: boolean
  drawingRotate?: number
}

/**
 * LEFT has no entry, so its alignment comes out undefined and is left out of the record.
 */
const anchors: Readonly<Record<string, ArchTextProps['alignment']>> = { RIGHT: 'end', CENTER: 'middle' }
/** Spacing 1 of a text stands for this distance between its lines. */
const LINE_DISTANCE = 1.6666

const alignOptions = (['LEFT', 'CENTER', 'RIGHT'] as const).map((value) => ({
  value,
  labelIntlId: `arch.multiText.align.${value}`,
}))

/** A text of many lines whose height and width are those on paper. */
export class DbArchMultiText extends DbArchText<ArchMultiTextProps> {
  static override readonly typeName: string = ArchType.ARCH_MULTILINE_TEXT
  /**
   * Mode 3 hangs the text below its position, and 3.5 on paper at a ratio of 100 makes 350 units
   * in the drawing.
   */
  static override readonly defaultProps: Partial<ArchMultiTextProps> = {
    content: '',
    fontSize: 3.5,
    drawingRatio: 100,
    verticalMode: 3,
    position: { x: 0, y: 0 },
    rotate: 0,
  }

  override buildTemplateEntitiesAttributes(customedProps: ArchMultiTextProps): TemplateRecord[] {
    // textAlign goes to the layout as an argument of its own. Even with an undefined alignment
    // that argument replaces the default, so an alignment that format copied from a single line
    // has no effect here.
    const { textAlign = '', forceSliceLine: _slice, adapteText: _adapt, ...props } = customedProps
    // A width of 40 at a ratio of 100 becomes 4000 in the drawing, while 0 becomes undefined and
    // drops out of the record. Without spacing the factor is 1 / 1.6666, about 0.6; a spacing of
    // 0.6666 makes it 1.
    const { width, lineSpacingFactor, drawingRatio } = props
    return GeoArchText.getTextAttrsAfterArchTextStyle(
      this._drawing,
      this.lookOf(props),
      {
        width: width ? width * drawingRatio : undefined,
        lineSpacingFactor: ((lineSpacingFactor || 0) + 1) / LINE_DISTANCE,
      },
      { alignment: anchors[textAlign] },
    )
  }

  /**
   * The width has to grow with the letters, or scaling would change where lines break: doubled, 40
   * becomes 80. A width of 0 or none stays as it is.
   */
  protected override sized(props: ArchMultiTextProps, factor: number): ArchMultiTextProps {
    return { ...super.sized(props, factor), ...(props.width && { width: props.width * factor }) }
  }

  // ----- grips: the position, and the edge that sets the width -----

  /** How far the edge stands from the position: half the width when that is in the middle. */
  private get reach(): number {
    // Minus one puts the edge to the left of the position, and an unknown word counts as LEFT.
    return { RIGHT: -1, CENTER: 0.5, LEFT: 1 }[this.customedProps.textAlign ?? 'LEFT'] ?? 1
  }
  override getRelativeGripPoints(): GripPoint[] {
    const { width, drawingRatio } = this.customedProps
    // The measured width is in drawing units already, so the ratio is applied to the set width
    // alone.
    const length = width ? width * drawingRatio : this.getTextModel().width
    return [
      { x: 0, y: 0 },
      { x: length * this.reach, y: 0 },
    ]
  }
  override moveGripPointsAt(index: number, newPos: Point, kind?: unknown, originEntity?: DbEntity): void {
    // Index 1 is the edge, by the order in getRelativeGripPoints.
    if (index !== 1) {
      super.moveGripPointsAt(index, newPos, kind, originEntity)
      return
    }
    // The height of the point doesn't matter, just its x in the text's own frame. Centred, an x of
    // 500 gives 500 / 0.5 / 100 = 10. The absolute value lets a point on the other side of the
    // position give a width too.
    const { x } = this.toOwnFrame(newPos)
    const width = Math.abs(x / this.reach) / this.customedProps.drawingRatio
    // A width of 0 would switch breaking off, so a point right at the position changes nothing.
    // adapteText is cleared along with it, as a set width and one that follows the longest line
    // exclude each other.
    if (width > 0) this.writeProps({ width, adapteText: false })
  }

  // ----- properties and panel -----

  override getProperty(): PropertyGroup[] {
    return [
      ...GeoArchText.getProperty(),
      {
        groupIntlId: 'noun.property.data',
        items: [
          { name: 'fontSize', intlId: 'wsd.common.textHeight', kind: 'number', ...aboveZero },
          { name: 'textAlign', intlId: 'arch.multiText.textAlign', kind: 'select', options: alignOptions },
          { name: 'rotate', intlId: 'arch.archText.textRotate', kind: 'number' },
          this.styleItem(),
          { name: 'width', intlId: 'arch.multiText.width', kind: 'number', min: 0 },
          { name: 'lineSpacingFactor', intlId: 'arch.multiText.lineSpacingFactor', kind: 'number', min: 0 },
          { name: 'widthFactor', intlId: 'noun.property.widthFactor', kind: 'string' },
        ],
      },
    ]
  }
  override getPropertyByKey(key: string): unknown {
    const { textAlign, width = 0, lineSpacingFactor } = this.customedProps
    if (key === 'textAlign') return textAlign
    if (key === 'width') return width
    return key === 'lineSpacingFactor' ? lineSpacingFactor : super.getPropertyByKey(key)
  }
  override setProperty(key: string, value: unknown): void {
    // This has to come before the base class, which reads textAlign as two letters: from LEFT it
    // would look up L as a row and E as a column, find neither and clear both anchors.
    if (key === 'textAlign') this.writeProps({ textAlign: value })
    else if (key === 'width' || key === 'lineSpacingFactor') {
      // Negative values and what is no number are dropped silently; 0 passes.
      if (Number(value) >= 0) this.writeProps({ [key]: Number(value) })
    } else super.setProperty(key, value)
  }

  override format(baseModel: DbEntity, options?: FormatOptions): void {
    super.format(baseModel, options)
    if (!isDbArchText(baseModel)) return
    // A single line has no width or spacing, so undefined overwrites those held here and the lines
    // are no longer broken. Its missing textAlign is not taken over.
    const { width, lineSpacingFactor, textAlign } = baseModel.customedProps as ArchMultiTextProps
    const isMulti = baseModel instanceof DbArchMultiText
    this.writeProps({ width, lineSpacingFactor, ...(isMulti && { textAlign }) })
  }

  override editEntityByUIParams(params: Record<string, any>): void {
    const {
      textStyleId,
      textAlign,
      adapteText,
      textContent: content,
      drawingRotate: rotate = this.attrs.rotate,
    } = params
    const { customedProps: before } = this
    // What is no number leaves a size as it is.
    const numberOf = (value: unknown, old = 0, least = 0) => (Number(value) >= least ? Number(value) : old)
    // A height of 0 lies below Number.MIN_VALUE and keeps the old one, and adapteText wins over a
    // width given with it. textStyleId, textAlign and content are taken as they come, so a caller
    // that leaves one out clears it.
    const change = {
      lineSpacingFactor: numberOf(params.lineSpacingFactor, before.lineSpacingFactor),
      textStyleId,
      textAlign,
      width: adapteText ? 0 : numberOf(params.width, before.width),
      fontSize: numberOf(params.textHeight, before.fontSize, Number.MIN_VALUE),
      content,
      adapteText,
    }
    this.replaceAttrs({ ...this.attrs, rotate, customedProps: { ...before, ...change } })
  }

  override getTextsBySearch(searchText: string): Record<string, unknown>[] {
    const found: TextSearchResult[] = this.getTextModel().getTextsBySearch(searchText)
    // The hits come from the drawn text, so the id of this entity is put in place of any they
    // carry.
    return found.map((hit) => ({ ...hit, canEdit: false, objectId: this.selId, objectType: undefined }))
  }
}

export const isDbArchMultiText = (object: unknown): object is DbArchMultiText => object instanceof DbArchMultiText
