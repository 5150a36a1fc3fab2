/*
 * Keeps a building text as parameters in paper sizes and draws it as one multi text inside its
 * block. Building the content hands the parameters to the shared layout; moving, editing and
 * anchoring read the drawn text or the parameters and write the result back to the attributes,
 * from which the drawn text follows. Scaling ends up in the font size instead of the placement,
 * except for transforms that stretch. The text of many lines builds on the same steps and replaces
 * the parts that deal with width, spacing and alignment.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { FormatOptions, PropertyGroup } from '#database/core/objects/properties.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { mirrors, similarityOf } from '#database/entities/base/motions.ts'
import { aboveZero, styleOptions } from '#database/entities/base/propertyRows.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import type { Placement } from '#database/entities/block/placement.ts'
import { type DbMultiText, isDbMultiText } from '#database/entities/multiText/multiText.ts'
import { alignmentOptions } from '#database/entities/text/alignments.ts'
import { placeText } from '#database/entities/text/placement.ts'
import type { MatrixRecord } from '#geometry/base/types.ts'
import { ArchType } from '../names.ts'
import { type ArchTextProps, GeoArchText, writtenText } from './layout.ts'

export const TextVERTICAL = { BOTTOM: 'B', MIDDLE: 'M', TOP: 'T' } as const
export const TextAlignment = { LEFT: 'L', CENTER: 'C', RIGHT: 'R' } as const

/**
 * The vertical mode as the layout takes it, beside the letter that codes use for it.
 */
const rows = [
  [1, TextVERTICAL.BOTTOM],
  [2, TextVERTICAL.MIDDLE],
  [3, TextVERTICAL.TOP],
] as const
const columns = [
  ['start', TextAlignment.LEFT],
  ['middle', TextAlignment.CENTER],
  ['end', TextAlignment.RIGHT],
] as const
/**
 * An unknown value gives no letter, which makes the code shorter instead of failing.
 */
const letterOf = <V>(table: readonly (readonly [V, string])[], value: unknown) =>
  table.find(([own]) => own === value)?.[1] ?? ''
/**
 * The way back: a letter that is not in the table gives undefined, which clears the parameter.
 */
const valueOf = <V>(table: readonly (readonly [V, string])[], letter: string) =>
  table.find(([, own]) => own === letter)?.[0]

/**
 * The row comes first, so mode 1 with 'start' gives BL. Without an alignment just B is left.
 */
const codeOf = ({ alignment, verticalMode }: { alignment?: string; verticalMode?: number }) =>
  letterOf(rows, verticalMode) + letterOf(columns, alignment)

/** Held by the parameters and shown as they are. */
const ownKeys: ReadonlySet<string> = new Set(['fontSize', 'textStyleId', 'content'])

/** A line of text whose height is that on paper. */
export class DbArchText<P extends ArchTextProps = ArchTextProps> extends DbCustomBlockEntity<P> {
  static override readonly typeName: string = ArchType.ARCH_TEXT
  static override readonly defaultProps: Partial<ArchTextProps> = {
    content: '',
    fontSize: 3.5,
    drawingRatio: 100,
    alignment: 'start',
    verticalMode: 2,
    position: { x: 0, y: 0 },
    rotate: 0,
  }
  /**
   * The style is referred to from inside the parameters, hence the path through customedProps.
   */
  static override readonly refs: readonly RefPath[] = [{ path: 'customedProps.textStyleId', type: RefIdType.TextStyle }]

  override get isText(): boolean {
    return true
  }

  // ----- content -----

  /** A colour among the parameters counts only without one of the entity. */
  protected override get contentKeys(): readonly string[] {
    // With such a colour lookOf reads the colour of the entity too, so the content depends on one
    // key more.
    return this.customedProps.color ? [...super.contentKeys, 'color'] : super.contentKeys
  }
  protected lookOf({ color, ...props }: P): ArchTextProps {
    // With 3 among the parameters and no colour on the entity, the text is drawn in 3. Once the
    // entity has one, the parameter is left out and the layout writes ByBlock.
    return { ...(props as unknown as ArchTextProps), ...(!this.attrs.color && color && { color }) }
  }
  override buildTemplateEntitiesAttributes(props: P): TemplateRecord[] {
    return GeoArchText.getTextAttrsAfterArchTextStyle(this._drawing, this.lookOf(props))
  }

  /** What is drawn, in its place. */
  getTextModel(): DbMultiText {
    // The layout yields a single multi text record, so the first one found is the whole text.
    return this.entities().find(isDbMultiText) as DbMultiText
  }

  // ----- moving -----

  /** Sizes grow with the parameters, and letters are never mirrored. */
  protected override writePlacement(
    place: Partial<Placement>,
    tf: () => MatrixRecord,
    skipChangedKeys?: boolean,
  ): void {
    // Without a scale in the placement there is no size to work out, and the base class can write
    // it.
    if (place.sx === undefined) {
      super.writePlacement(place, tf, skipChangedKeys)
      return
    }
    const matrix = tf()
    const { position, rotate } = this.attrs
    // The box is needed just for mirroring, and it has to be read before the attributes are
    // replaced.
    const box = mirrors(matrix) ? this.getTextModel().getOriginBbox() : undefined
    // The root of the determinant is the scale of lengths: 2 in both directions gives √4 = 2. The
    // absolute value drops the sign that mirroring brings in.
    const factor = Math.sqrt(Math.abs(matrix.a * matrix.d - matrix.b * matrix.c))
    // Turning and mirroring give a factor of 1 up to rounding. The tolerance keeps them from
    // changing the height by tiny amounts.
    const isSized = Math.abs(factor - 1) > 1e-9
    // Place and size go in with one write, so the text is at no time moved but not yet scaled.
    this.replaceAttrs(
      {
        ...this.attrs,
        ...placeText(position, rotate, matrix, box),
        ...(isSized && { customedProps: this.sized(this.customedProps, factor) }),
      },
      skipChangedKeys,
    )
  }
  /**
   * Takes in what is measured on paper. A class with further lengths among its parameters has to
   * scale them here, as the text of many lines does with its width.
   */
  protected sized(props: P, factor: number): P {
    return { ...props, fontSize: props.fontSize * factor }
  }
  /** A block that stretches its content stretches the letters. */
  override placeBy(tf: MatrixRecord): void {
    // One font size can't hold two different factors, so a transform that is no similarity goes
    // into the placement and leaves the parameters alone.
    if (similarityOf(tf)) this.transformBy(tf)
    else this.replaceAttrs({ ...this.attrs, ...this.placementAfter(tf) })
  }

  override drawingRatioChange(ratio: number): void {
    // The ratio multiplies the height, so 0, negative values and NaN are ignored. At 50, a height
    // of 4 on paper is drawn 200 high.
    if (ratio > 0) this.updateCustomedProps((draft) => void (draft.drawingRatio = ratio))
  }

  // ----- writing in place -----

  /** As the editor takes it, under the name of this object. */
  toEditText(): DbMultiText {
    // Alignment and place come from the drawn text: there the word that a text of many lines holds
    // in textAlign is translated already.
    const { position, rotate, delta, alignment, verticalMode } = this.getTextModel().attrs
    const { fontSize, drawingRatio, textStyleId } = this.customedProps
    const { id } = this
    // The temporary text bears the id of this object, or its cid as long as it has no id. The
    // height is in drawing units here, so 4 at a ratio of 100 becomes 400.
    return this._drawing.createTempEntity<DbMultiText>(ObjectNameEnum.MultiText, {
      ...(id ? { id } : { cid: this.cid }),
      delta,
      fontSize: fontSize * drawingRatio,
      rotate,
      position,
      alignment,
      verticalMode,
      textStyleId,
      color: this.color,
    })
  }
  getEditTexts(): DbMultiText[] {
    return [this.toEditText()]
  }
  getAttrsAfterChangingText({ delta }: ObjectAttrs): this['attrs'] {
    // Just the letters and their tags are taken back. Sizes of single runs are worked out again by
    // the layout, and the enlarged height of the edited text doesn't reach the parameters.
    return this.withContent(writtenText(delta))
  }
  /**
   * Gives new attributes and leaves the entity as it is; writing them is up to the caller.
   */
  withContent(content: string): this['attrs'] {
    return { ...this.attrs, customedProps: { ...this.customedProps, content } }
  }

  // ----- anchor -----

  getArchTextAlign(): string {
    return codeOf(this.customedProps)
  }
  setArchTextAlign(code: string): void {
    // A string comes apart into its letters, so MC sets mode 2 and 'middle'. A letter that is
    // missing clears its parameter.
    const [row = '', column = ''] = code
    this.updateCustomedProps((draft) => {
      draft.verticalMode = valueOf(rows, row)
      draft.alignment = valueOf(columns, column)
    })
  }

  // ----- properties -----

  override getProperty(): PropertyGroup[] {
    // The values run through codeOf as well, so that they match what getPropertyByKey returns for
    // textAlign.
    const codes = alignmentOptions.map((one) => ({ value: codeOf(one), labelIntlId: one.labelIntlId }))
    return [
      ...GeoArchText.getProperty(),
      {
        groupIntlId: 'noun.property.data',
        items: [
          { name: 'fontSize', intlId: 'wsd.common.textHeight', kind: 'number', ...aboveZero },
          { name: 'textAlign', intlId: 'arch.multiText.textAlign', kind: 'select', options: codes },
          { name: 'rotate', intlId: 'arch.archText.textRotate', kind: 'number' },
          this.styleItem(),
          { name: 'content', intlId: 'wsd.common.textContent', kind: 'string' },
          { name: 'widthFactor', intlId: 'noun.property.widthFactor', kind: 'string' },
        ],
      },
    ]
  }
  protected styleItem(): PropertyGroup['items'][number] {
    const options = styleOptions(this._drawing.textStyles)
    return { name: 'textStyleId', intlId: 'word.textStyle', kind: 'select', options }
  }

  override getPropertyByKey(key: string): unknown {
    const { customedProps: props } = this
    // These come straight from the parameters, while widthFactor below is the factor in effect,
    // which may be that of a style.
    if (ownKeys.has(key)) return props[key as keyof P]
    switch (key) {
      case 'widthFactor':
        return GeoArchText.getWidthFactor(this._drawing, props)
      case 'textAlign':
        return this.getArchTextAlign()
      case 'rotate':
        return Number(this.attrs.rotate)
      case 'layerId':
        return this.layer?.selId
      case 'drawingRatio':
      case 'drawingRotate':
        // A parameter that is not set reads as 0.
        return (props as Record<string, unknown>)[key] ?? 0
      default:
        return super.getPropertyByKey(key)
    }
  }

  override setProperty(key: string, value: unknown): void {
    // The anchor and the ratio aren't stored as they come: the code is split into two parameters,
    // and the ratio is checked first.
    if (key === 'textAlign') this.setArchTextAlign(String(value))
    else if (key === 'drawingRatio') this.drawingRatioChange(Number(value))
    else if (key === 'fontSize') {
      // A height that is not above 0, or no number, leaves the old one in place.
      if (Number(value) > 0) this.writeProps({ fontSize: Number(value) })
    } else if (key === 'widthFactor' || key === 'drawingRotate' || ownKeys.has(key)) this.writeProps({ [key]: value })
    else super.setProperty(key, value)
  }
  /**
   * Merges the change into the parameters. A key that is given as undefined overwrites too, and
   * format in the text of many lines clears its width that way.
   */
  protected writeProps(change: object): void {
    this.replaceAttrs({ ...this.attrs, customedProps: { ...this.customedProps, ...change } })
  }

  override format(baseModel: DbEntity, options?: FormatOptions): void {
    super.format(baseModel, options)
    if (!isDbArchText(baseModel)) return
    const { fontSize, drawingRatio, textStyleId, alignment, verticalMode, widthFactor } = baseModel.customedProps
    // The content stays out of this. What the other text lacks is copied as undefined, so its
    // missing style or factor clears the one here.
    const look = { fontSize, drawingRatio, textStyleId, alignment, verticalMode, widthFactor }
    const { color, rotate } = baseModel.attrs
    // The colour of the other entity goes among the parameters, where it counts as long as this
    // entity has no colour itself.
    this.replaceAttrs({ ...this.attrs, rotate, customedProps: { ...this.customedProps, ...look, color } })
  }

  // ----- taking apart -----

  override explodeModel(): DbEntity[] {
    // The clone is changed below, so the text still drawn in the block keeps its attributes.
    const text = this.getTextModel().clone()
    text.status = 'normal'
    // The first run may have a size of its own: with digits at 340 in a text of 400, the loose
    // text gets 340.
    const [first] = text.getDelta()
    const { parent_id = this._drawing.id } = this.attrs
    const { fontSize, color } = text.attrs
    // Outside the block ByBlock has nothing to refer to, so the colour of the entity takes its
    // place, or ByLayer without one. The layer has to be passed on for the same reason.
    text.replaceAttrs({
      ...text.attrs,
      parent_id,
      layerId: this.layer?.selId,
      color: color === 'ByBlock' ? (this.attrs.color ?? 'ByLayer') : color,
      fontSize: first?.attributes?.fontSize ?? fontSize,
    })
    return [text]
  }
}

/** Of one line or of many. */
export const isDbArchText = (object: unknown): object is DbArchText => object instanceof DbArchText
