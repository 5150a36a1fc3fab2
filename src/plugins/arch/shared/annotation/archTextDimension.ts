import { equal } from '#common/objects.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { FormatOptions } from '#database/core/objects/properties.ts'
import { applyRecipe, type ObjectAttrs, type Recipe } from '#database/core/objects/record.ts'
import { moving, scaling } from '#database/entities/base/motions.ts'
import type { CloneOptions } from '#database/entities/block/copies.ts'
import type { DbMultiText } from '#database/entities/multiText/multiText.ts'
import type { Delta } from '#database/entities/text/delta.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import type { TextPlace } from '#plugins/shared/leaders/textPlaces.ts'
import { type DbArchText, isDbArchText } from '../texts/archText.ts'
import { type ArchTextProps, GeoArchText, writtenText } from '../texts/layout.ts'
import { DbSymbolDimension, type SymbolDimensionAttrs } from './symbolDimension.ts'
import { archTextRecord, TEXT_COLOR, type Writing } from './writings.ts'

/** What a text takes from the record of its annotation. */
type Look = Pick<ArchTextProps, 'content' | 'fontSize' | 'drawingRatio' | 'textStyleId'> & { color?: string }

/** Of an object or its record; they stay with the object. */
const identity = ['id', 'cid', 'parent_id', 'extractId', 'typeName', 'nestedEntities'] as const
const withoutIdentity = (record: ObjectAttrs): ObjectAttrs =>
  Object.fromEntries(Object.entries(record).filter(([key]) => !identity.includes(key as 'id')))

const byPanel: Readonly<Record<string, 'color' | 'fontSize' | 'textStyleId'>> = {
  associatedTextColor: 'color',
  associatedTextHeight: 'fontSize',
  textStyleId: 'textStyleId',
}

/**
 * An annotation whose texts are architecture texts. A class names what it writes and where that stands; whenever its
 * record changes, whoever asks for the texts finds them as the record says.
 */
export abstract class DbDimensionWithArchText<
  A extends SymbolDimensionAttrs = SymbolDimensionAttrs,
> extends DbSymbolDimension<A> {
  /** In the order of the texts. */
  static readonly writings: readonly Writing[] = []
  /** Further attributes that the format painter takes over, such as an arrowhead. */
  static readonly looks: readonly string[] = []

  /** The record that the texts show. */
  declare private _shownRecord?: A
  declare private _isFollowing?: boolean

  private get writings(): readonly Writing[] {
    return (this.constructor as typeof DbDimensionWithArchText).writings
  }

  /** Where the texts stand. Without it they keep their places and move with the annotation. */
  protected textPlaces?(): (TextPlace | undefined)[]

  // ----- texts follow the record -----

  override childEntities(): DbEntity[] {
    const { attrs } = this
    if (attrs && this._shownRecord !== attrs && !this._isFollowing) {
      this._isFollowing = true
      try {
        this.followRecord(this._shownRecord ?? this.originAttrs)
        this._shownRecord = this.attrs
      } finally {
        this._isFollowing = undefined
      }
    }
    return super.childEntities()
  }

  /** A stored annotation that nobody changes stays as it is: other windows may measure its letters differently. */
  private followRecord(before: A | undefined): void {
    const { attrs } = this
    if (this.originAttrs && !this.isChanged) return
    const texts = this._children ?? []
    const { writings } = this
    const looks = writings.map((writing) => this.lookOf(writing, attrs))
    for (const [i, text] of texts.entries())
      if (before && writings[i] && isDbArchText(text)) takeChanges(text, this.lookOf(writings[i], before), looks[i])
    // An emptied text stays, so that it can be written again.
    const missing = looks.slice(texts.length, looks.findLastIndex(({ content }) => content) + 1)
    if (missing.length) {
      const made = missing.map((look, i) => this.newText(look, writings[texts.length + i].isMulti))
      this._children = [...texts, ...made]
    }
    this.placeTexts()
  }

  private lookOf({ content, show, ...own }: Writing, attrs: A): Look {
    const { drawingRatio } = attrs
    return {
      content: show ? show(attrs) : String(attrs[content] ?? ''),
      fontSize: attrs[own.fontSize ?? 'fontSize'],
      drawingRatio,
      textStyleId: attrs[own.textStyleId ?? 'textStyleId'],
      color: attrs[own.color ?? TEXT_COLOR],
    }
  }
  private newText(look: Look, isMulti?: boolean): DbArchText {
    const { typeName, ...record } = archTextRecord({ ...look, isMulti }, this.firstPlace)
    return this._drawing.createTempEntity<DbArchText>(typeName, record)
  }
  /** Until `textPlaces` says better. */
  private get firstPlace(): TextPlace {
    const { x = 0, y = 0 } = this.getGripPoints()[0] ?? {}
    return { position: { x, y }, rotate: this.attrs.drawingRotate }
  }

  private placeTexts(): void {
    this.textPlaces?.().forEach((place, i) => {
      const text = this._children?.[i]
      if (!place || !isDbArchText(text)) return
      const { position, rotate, ...anchor } = place
      const customedProps = { ...text.customedProps, ...anchor }
      const next = { ...text.attrs, position: { x: position.x, y: position.y }, rotate, customedProps }
      if (!equal(next, text.attrs)) text.replaceAttrs(next)
    })
  }

  override clone(options: CloneOptions = {}): this {
    const copy = super.clone(options)
    copy._shownRecord = copy.attrs
    return copy
  }

  /** Texts are placed anew when somebody asks; those without a told place moved along. */
  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): DbEntity | void {
    this.childEntities()
    super.transformBy(tf, skipChangedKeys)
    if (!this.textPlaces) this._shownRecord = this.attrs
  }

  /** New letters have arrived, or a text was changed by itself. */
  override clearCaches(): void {
    super.clearCaches()
    for (const text of this._children ?? []) if (isDbArchText(text)) text.clearExtractCaches()
  }

  // ----- the texts -----

  getArchTexts(): DbArchText[] {
    return this.childEntities().filter(isDbArchText)
  }
  /** What is drawn of them, in their order. */
  override getMultiTexts(): DbMultiText[] {
    return this.getArchTexts().map((text) => text.getTextModel())
  }

  updateArchTextAttrs(attrsList: readonly ObjectAttrs[]): void {
    const texts = [...this.childEntities()]
    attrsList.forEach((record, i) => {
      const text = texts[i]
      const given = withoutIdentity(record)
      if (!text) texts[i] = this._drawing.createNormalEntity(String(record.customType ?? record.typeName), given)
      else {
        const { id, parent_id, extractId } = text.attrs
        const own = { ...(id && { id }), ...(parent_id && { parent_id }), ...(extractId && { extractId }) }
        text.replaceAttrs(text.beforeSetAttrs({ ...given, ...own }))
      }
    })
    this.setChildEntities(texts)
  }

  setTextCustomedProps(recipe: Recipe<ArchTextProps>, index?: number): void {
    this.getArchTexts().forEach((text, i) => {
      if (index === undefined || index === i) text.updateCustomedProps(recipe)
    })
    this.clearCaches()
  }
  override setTextPartStyle(key: string, value: unknown, index?: number): void {
    if (key === 'delta') return
    if (key === 'color') this.setTextAttrs((draft) => void (draft.color = value as string), index)
    else this.setTextCustomedProps((draft) => void Object.assign(draft, { [key]: value }), index)
  }
  override getTextPartStyle(key: string, index = 0): unknown {
    const text = this.getArchTexts().at(index)
    if (!text) return null
    if (key === 'delta') return text.customedProps.content
    return key === 'color' ? (text.attrs.color ?? this.attrs.color) : text.customedProps[key as keyof ArchTextProps]
  }
  getTextColor(): string | undefined {
    return this.getTextPartStyle('color') as string | undefined
  }

  translateText(offset: Point): void {
    for (const text of this.childEntities()) text.transformBy(moving(offset))
    this.clearCaches()
  }
  scaleText(basePoint: Point, scale: number): void {
    for (const text of this.childEntities()) text.transformBy(scaling(basePoint, scale))
    this.clearCaches()
  }
  /** Places are mirrored, writing isn't. */
  mirrorText(p1: Point, p2: Point): void {
    for (const text of this.getArchTexts()) {
      const position = GeoArchText.getMirrorPosition(text.getTextModel(), p1, p2)
      text.replaceAttrs({ ...text.attrs, position })
    }
    this.clearCaches()
  }
  override changeDrawingRotate(value: number): void {
    const turn = value - this.attrs.drawingRotate
    for (const text of this.childEntities()) text.replaceAttrs({ ...text.attrs, rotate: text.attrs.rotate + turn })
    this.clearCaches()
  }

  // ----- writing in place -----

  parseContent(delta: Delta): string {
    return writtenText(delta)
  }
  getEditTexts(): DbEntity[] {
    return this.childEntities().map((text) => (isDbArchText(text) ? text.toEditText() : text))
  }

  /** The record with a text written into it. */
  protected withWriting(index: number, text: string): A {
    const writing = this.writings[index]
    if (!writing) return this.attrs
    return { ...this.attrs, ...(writing.read?.(text, this.attrs) ?? { [writing.content]: text }) }
  }
  getAttrsAfterChangingText({ delta }: ObjectAttrs, index: number): A {
    return this.withWriting(index, writtenText(delta))
  }
  override getChildrenAttrsChangingText(textAttrs: ObjectAttrs): ObjectAttrs | undefined {
    const text = this.textNamed(textAttrs)
    if (!isDbArchText(text)) return super.getChildrenAttrsChangingText(textAttrs)
    const index = this.childEntities().indexOf(text)
    const content = writtenText(textAttrs.delta)
    return text.withContent(this.writings[index]?.show?.(this.withWriting(index, content)) ?? content)
  }
  /** A copy with another text in this place. */
  getIncrementTextEntity(index: number, content: string): this {
    const copy = this.clone()
    copy.replaceAttrs(this.writings[index] ? copy.withWriting(index, content) : copy.attrs)
    if (!this.writings[index]) copy.setTextPartStyle('content', content, index)
    return copy
  }

  // ----- palette, painter, panels -----

  private keysOf(part: 'color' | 'fontSize' | 'textStyleId'): string[] {
    const common = part === 'color' ? TEXT_COLOR : part
    return [...new Set([common, ...this.writings.map((writing) => writing[part] ?? common)])]
  }

  override getPropertyByKey(key: string): unknown {
    const part = byPanel[key]
    if (part === 'textStyleId') return super.getPropertyByKey(key)
    return part ? this.getTextPartStyle(part) : super.getPropertyByKey(key)
  }
  /** For all texts alike, and for the record from which they come. */
  override setProperty(key: string, value: unknown): void {
    const part = byPanel[key]
    if (!part) {
      const index = this.writings.findIndex(({ content }) => content === key)
      if (index < 0) super.setProperty(key, value)
      else this.replaceAttrs(this.withWriting(index, String(value ?? '')))
      return
    }
    const given = part === 'fontSize' ? Number(value) : value
    if (part === 'fontSize' && !((given as number) > 0)) return
    this.setTextPartStyle(part, given)
    this.replaceAttrs({ ...this.attrs, ...Object.fromEntries(this.keysOf(part).map((own) => [own, given])) })
  }

  /** Sizes and styles, never what is written. */
  override format(baseModel: DbEntity, options?: FormatOptions): void {
    super.format(baseModel, options)
    if (baseModel.typeName !== this.typeName) return
    const parts = (['color', 'fontSize', 'textStyleId'] as const).flatMap((part) => this.keysOf(part))
    const taken = [...parts, 'drawingRatio', ...(this.constructor as typeof DbDimensionWithArchText).looks].filter(
      (key) => baseModel.attrs[key] !== undefined,
    )
    this.replaceAttrs({ ...this.attrs, ...Object.fromEntries(taken.map((key) => [key, baseModel.attrs[key]])) })
  }

  /** A panel's record, which knows neither the object nor its place. */
  editEntityByUIParams(params: ObjectAttrs): void {
    this.replaceAttrs({ ...this.attrs, ...withoutIdentity(params) })
  }
}

/** What the record says differently now. What somebody gave one text alone stays. */
function takeChanges(text: DbArchText, before: Look, now: Look): void {
  const changed = Object.entries(now).filter(([key, value]) => value !== before[key as keyof Look])
  if (!changed.length) return
  const { color, ...props } = Object.fromEntries(changed) as Partial<Look>
  text.replaceAttrs({
    ...text.attrs,
    ...(color && { color }),
    customedProps: applyRecipe(text.customedProps, (draft) => void Object.assign(draft, props)),
  })
}

export const isDbDimensionWithArchText = (object: unknown): object is DbDimensionWithArchText =>
  object instanceof DbDimensionWithArchText
