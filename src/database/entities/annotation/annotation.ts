/*
 * Resolves a stored format into the text of a one-line entity and supplies its size, angle, search
 * hits and palette values. Attributes get their defaults in beforeSetAttrs, and the later methods
 * lean on those. The method text() picks between raw format, tag and filled-in template according
 * to the parent. Content, plain text and search all go through it, so they agree on what is shown.
 * Variable values come from systemValues and, within a block, from the parent's own edit record.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import { GeoComparison } from '#geometry/curve/comparison.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import type { MatrixRecord } from '#geometry/base/types.ts'
import { angleItem, sizeItem } from '../base/propertyRows.ts'
import { type AlignmentOption, alignmentOptionOf } from '../text/alignments.ts'
import { type BaseTextAttrs, DbBaseText, type TextSearchResult } from '../text/baseText.ts'
import { symbolReplace } from '../text/controlCodes.ts'
import type { Delta } from '../text/delta.ts'
import { directionOf, type VerticalDirection, VerticalMode } from '../text/layoutTypes.ts'
import { systemValues } from './systemMarks.ts'
import { formatVar, getVariableByFormat, parseFormat } from './template.ts'

export interface AnnotationAttrs extends BaseTextAttrs {
  /** What is written, or the template of a block attribute. */
  format: string
  /** The tag of a block attribute. */
  name: string
  /** Old blocks write "5mm". */
  fontSize: number | string
  /** Degrees. */
  direction: number
  isVisible: boolean
  lockPosition: boolean
}

/**
 * Reported for flowDirection when the stored direction is 0; another angle is reported as it is.
 */
const BY_STYLE = 5
/** The label of a parametric object is found a little beside its letters. */
const LABEL_MARGIN = 15

/**
 * The same object as VerticalMode, typed so that a direction string read from customedProps can
 * index it.
 */
const modes: Readonly<Record<VerticalDirection, VerticalMode>> = VerticalMode

/** A text of one line. In a block it is an attribute, whose value each reference gives. */
export class DbAnnotation extends DbBaseText<AnnotationAttrs> {
  static override readonly typeName: string = ObjectNameEnum.Annotation
  static override readonly drawingAttributeName: string = 'annotations'

  static readonly getVariableByFormat = getVariableByFormat
  static readonly formatVar = formatVar

  /**
   * Fills the gaps in the very record it was given and returns it. Only null and undefined are
   * replaced, so a stored 0, false or empty string survives. Alignment has to be settled before
   * verticalMode, which depends on it: a record with neither gets 'middle' and
   * VerticalMode.middle, while one aligned 'left' gets VerticalMode.bottom.
   */
  override beforeSetAttrs(attrs: AnnotationAttrs): AnnotationAttrs {
    super.beforeSetAttrs(attrs)
    attrs.alignment ??= 'middle'
    attrs.isVisible ??= true
    attrs.fontFamily ??= 'simsun'
    attrs.fontSize ??= 8
    attrs.direction ??= 0
    attrs.format ??= ''
    attrs.name ??= ''
    attrs.lockPosition ??= false
    attrs.oblique ??= 0
    attrs.backwards ??= false
    attrs.upsideDown ??= false
    attrs.verticalMode ??= attrs.alignment === 'middle' ? VerticalMode.middle : VerticalMode.bottom
    return attrs
  }

  // ----- content -----

  /** While its block is edited in place, an attribute shows its tag. */
  text(): string {
    // The parent decides which values a variable sees. Directly in a drawing with a drawingRatio
    // of 100, the variable Scale becomes 1:100, since the lookup falls back to the lower-case
    // name. Under another parent, edit is spread last, so a value given there wins over a system
    // value of the same name.
    const { format, name } = this.attrs
    const drawing = this._drawing
    const parent = this.parent
    // Without a parent there is nothing to take values from, so variables stay as written.
    if (!parent) return format
    if (parent === (drawing as DbObject)) {
      // A text without a tag falls through and shows its filled-in format even during editing.
      if (name && drawing.editingBlockRef && drawing.isEntityInEditingBlock(this)) return name
      return parseFormat(format, systemValues(drawing))
    }
    // Most texts have no variables.
    return format.includes('<%=')
      ? parseFormat(format, { ...systemValues(drawing, parent), ...parent.attrs.edit })
      : format
  }

  /**
   * One run without formatting. Control codes are still in it here; getTextContent is the variant
   * that passes them through symbolReplace.
   */
  protected getContent(): Delta {
    return [{ insert: this.text() }]
  }
  getTextContent(): string {
    return symbolReplace(this.text())
  }

  /**
   * A hidden attribute also drops out of searches, because getTextsBySearch asks this first.
   */
  override get display(): boolean {
    return this.attrs.isVisible && super.display
  }

  /**
   * Matches the resolved text, not the format, and minds upper and lower case. However often the
   * words occur, there is one result at most.
   */
  getTextsBySearch(searchText: string): TextSearchResult[] {
    if (!this.display) return []
    const text = this.text()
    if (!text.includes(searchText)) return []
    const box = this.bbox()
    const isLabel = this.parent?.typeName === 'parametricPlc'
    return [
      {
        canEdit: false,
        objectId: this.selId,
        textId: this.selId,
        objectType: 'annotations',
        text,
        textBBox: isLabel ? expandBbox(box, LABEL_MARGIN) : box,
      },
    ]
  }

  // ----- how it stands -----

  getAngle(): number {
    return this.attrs.direction
  }
  /**
   * Returns a changed copy and commits nothing; storing it is left to the caller.
   */
  protected setAngle(attrs: AnnotationAttrs, direction: number): AnnotationAttrs {
    return { ...attrs, direction }
  }
  /**
   * parseFloat turns "5mm" into 5. A size of 0 or one that can't be parsed falls through to the
   * text style, then to 8. A missing size doesn't reach the style, since beforeSetAttrs has
   * already made it 8.
   */
  getFontSize(): number {
    const own = Number.parseFloat(String(this.attrs.fontSize))
    return own || this.getTextStyleById(this.attrs.textStyleId).attrs.textSize || 8
  }
  getIsSingle(): boolean {
    return true
  }
  /**
   * Comes from the text style alone; the entity's own verticalMode has no say in it.
   */
  getVertical(): boolean {
    return this.getTextStyleById(this.attrs.textStyleId).attrs.vertical === true
  }
  /**
   * The new size is a plain number, so "5mm" scaled by 2 becomes 10. A width of 0 or none is left
   * out instead of being written.
   */
  protected scaledAttrs(scale: number): Partial<AnnotationAttrs> {
    const { width } = this.attrs
    return { fontSize: this.getFontSize() * scale, ...(width && { width: width * scale }) }
  }

  /**
   * Sizes that differ as written can still match by number: "5mm" equals 5. A missing factor or
   * direction counts as 0. Only the positions take tf into account; sizes and directions are
   * compared as stored.
   */
  override checkSimilar(target: DbEntity, tf?: MatrixRecord, tol = 1e-6): boolean {
    const [a, b] = [this.attrs, target.attrs as AnnotationAttrs]
    const near = (m = 0, n = 0) => GeoComparison.numberEqual(m, n, tol)
    return (
      (a.fontSize === b.fontSize || near(this.getFontSize(), Number.parseFloat(String(b.fontSize)))) &&
      near(a.widthFactor, b.widthFactor) &&
      near(a.direction, b.direction) &&
      GeoComparison.pointEqual(b.position, a.position, tf, tol) &&
      a.format === b.format
    )
  }

  // ----- commits -----

  /** An attribute of a reference that was stored just now is as that reference was stored. */
  override updateAssociateCidToId(createItems: ReadonlyMap<string, DbObject>): void {
    // Has to be read before super runs, because the lookup needs parent_id as it stood before the
    // update.
    const parentWasNew = this.attrs.parent_id !== undefined && createItems.has(this.attrs.parent_id)
    super.updateAssociateCidToId(createItems)
    if (parentWasNew) this.setAttrsToOrigin()
  }

  // ----- properties -----

  override getProperty(): PropertyGroup[] {
    return [
      ...super.getProperty(),
      {
        groupIntlId: 'word.text',
        items: [
          { name: 'format', intlId: 'noun.property.textContent', kind: 'string' },
          ...this.placementItems(),
          sizeItem('fontSize', 'noun.property.textHeight'),
          angleItem('direction', 'noun.angular', { intlParams: { upper: true } }),
          { name: 'widthFactor', intlId: 'noun.property.widthFactor', kind: 'number' },
        ],
      },
      this.getPropertyGroupForGeometric(),
    ]
  }

  override getPropertyByKey(key: string): unknown {
    const { attrs } = this
    switch (key) {
      case 'flowDirection':
        return attrs.direction || BY_STYLE
      case 'alignment': {
        // The stored verticalMode wins. Without one, the direction kept in customedProps is used,
        // and failing that, bottom. A pair that matches no option gives undefined.
        const chosen = attrs.customedProps?.verticalDirection as VerticalDirection | undefined
        const mode = attrs.verticalMode ?? modes[chosen ?? 'bottom']
        return alignmentOptionOf(attrs.alignment, mode)?.value
      }
      default:
        return super.getPropertyByKey(key)
    }
  }

  /**
   * Writes the vertical direction into customedProps beside what super changes, so the fallback in
   * getPropertyByKey agrees with the chosen option. Other customedProps are carried over.
   */
  protected override aligned(option: AlignmentOption): Partial<AnnotationAttrs> {
    const customedProps = { ...this.attrs.customedProps, verticalDirection: directionOf(option.verticalMode) }
    return { ...super.aligned(option), customedProps }
  }
}

export const isDbAnnotation = (object: unknown): object is DbAnnotation => object instanceof DbAnnotation
