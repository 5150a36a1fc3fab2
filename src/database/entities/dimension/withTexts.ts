/*
 * Keeps the texts of an entity in two places that must agree: as child entities, and as names in
 * the lists multiTexts and annos of its record. An incoming record goes through beforeSetAttrs(),
 * where createTextModel() finds or makes the texts and leaves names in the lists. Later edits go
 * through renewTexts() and takeTexts(), which write the lists anew only when texts were added.
 * Reading starts at getMultiTexts() and getAnnotations(), which give nothing while their list is
 * empty, even if children exist.
 */
import { isCid, isId } from '#common/ids.ts'
import { isNullOrEmptyObj } from '#common/objects.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { type DbAnnotation, isDbAnnotation } from '../annotation/annotation.ts'
import type { CloneOptions } from '../block/copies.ts'
import { type DbMultiText, isDbMultiText } from '../multiText/multiText.ts'
import type { TextSearchResult } from '../text/baseText.ts'
import { deltaOf, deltaText } from '../text/delta.ts'
import type { WithTextsAttrs } from './record.ts'
import { DbWithPieces } from './withPieces.ts'

/**
 * Either the name of a text or its whole record; after createTextModel() a list holds names
 * wherever a text was found or made.
 */
type TextItem = string | ObjectAttrs
type Text = DbMultiText | DbAnnotation

/**
 * A record without an id has no name here, even if it has a cid, and sorts as an empty string
 * before named ones.
 */
const nameOf = (item: TextItem): string | undefined => (typeof item === 'string' ? item : item.id)

/** Stored objects by their place in the drawing, new ones by their number, others as texts. */
function compareNames(a = '', b = ''): number {
  // Numbers are compared by value, so a name ending in 9 comes before one ending in 10, which a
  // comparison of strings would turn round. Names without closing digits give NaN and are compared
  // as strings below.
  const numbers = [a, b].map((name) => (isId(name) || isCid(name) ? Number(/\d+$/.exec(name)?.[0]) : Number.NaN))
  const [first, second] = numbers
  const alike = isId(a) === isId(b) && isCid(a) === isCid(b)
  if (alike && first !== second && !Number.isNaN(first - second)) return first - second
  return a < b ? -1 : a > b ? 1 : 0
}

/**
 * A missing list stays undefined, so that it can be told from an empty one; a value that is no
 * array counts as empty.
 */
const asList = (value: unknown): TextItem[] | undefined =>
  Array.isArray(value) ? value : value === undefined || value === null ? undefined : []

/** Single-line texts of older drawings write their content like a variable. */
const withoutSigns = (format = ''): string => format.replace(/^<%=\s*/, '').replace(/\s*%>$/, '')

/**
 * Property names of the entity and the attributes of its texts that they stand for. Reading and
 * writing both use this table.
 */
const associated: Readonly<Record<string, string>> = {
  associatedTextColor: 'color',
  associatedTextHeight: 'fontSize',
  associatedTextContent: 'delta',
}

/** An entity that owns the texts that it shows. They are objects of the drawing and listed in its record. */
export abstract class DbEntityWithText<A extends WithTextsAttrs = WithTextsAttrs> extends DbWithPieces<A> {
  static override readonly refs: readonly RefPath[] = [
    { path: 'multiTexts[]' },
    { path: 'annos[]' },
    { path: 'textStyleId', type: RefIdType.TextStyle },
  ]

  // ----- record -----

  override beforeSetAttrs(record: A): A {
    const isBrought = Boolean(record.nestedEntities?.length)
    const filled = super.beforeSetAttrs(record)
    const [multiTexts, annos] = [asList(filled.multiTexts), asList(filled.annos)]
    // Children that came along with a record without lists are entered in them here; otherwise the
    // getters would hide them.
    if (!multiTexts && !annos) return isBrought ? { ...filled, ...this.listOf(this.childEntities()) } : filled
    if (multiTexts) filled.multiTexts = multiTexts
    if (annos) filled.annos = annos
    // The lists must be in place before this call, which reads them and swaps records for names.
    // Records that gave no text are still in them afterwards; getTextIds() reduces those to their
    // id or drops them if they have none.
    this.createTextModel(filled)
    const [multiTextIds, annoIds] = this.getTextIds(filled)
    if (multiTexts) filled.multiTexts = multiTextIds
    if (annos) filled.annos = annoIds
    return filled
  }

  private listOf(texts: readonly DbEntity[]): Pick<WithTextsAttrs, 'multiTexts' | 'annos'> {
    const names = (list: DbEntity[]) => list.map((text) => text.selId)
    return { multiTexts: names(texts.filter(isDbMultiText)), annos: names(texts.filter(isDbAnnotation)) }
  }

  getTextIds({ multiTexts, annos }: Pick<A, 'multiTexts' | 'annos'>): [string[], string[]] {
    const ids = (list: TextItem[] = []) => list.flatMap((item) => nameOf(item) ?? [])
    return [ids(multiTexts), ids(annos)]
  }

  /** Makes the texts of the lists its own, and puts their names in place of records. */
  createTextModel(attrs: A): void {
    // Children that the drawing doesn't find by name are looked up here, so that setting the
    // record again keeps them instead of making new ones.
    const known = new Map(this.childEntities().map((child) => [child.selId, child]))
    const find = (name = '') => this._drawing.getObject(name) ?? known.get(name)
    const owner = attrs.id ?? attrs.cid ?? this._drawing.id
    const texts: DbEntity[] = []
    // Collects the entities on the side while it returns the names. A name that leads to no object
    // stays in the list, though no child stands for it.
    const take = (list: TextItem[] = [], make: (item: TextItem) => DbObject | undefined) =>
      list.map((item) => {
        const text = make(item)
        if (text instanceof DbEntity) texts.push(text)
        return typeof item === 'string' || !text ? item : text.selId
      })
    // Sorted as a copy, so the caller's array keeps its order. Annotations stay in the order of
    // their list.
    const multiTexts = attrs.multiTexts?.toSorted((a, b) => compareNames(nameOf(a), nameOf(b)))
    const names = take(multiTexts, (item) =>
      typeof item === 'string' ? find(item) : (find(item.id ?? item.cid) ?? this.newMultiText(item)),
    )
    if (attrs.multiTexts) attrs.multiTexts = names
    const lines = take(attrs.annos, (item) => this.createAnnotation(item, owner))
    if (attrs.annos) attrs.annos = lines
    // Replaces all former children, multi-line texts first, then the annotations.
    this._children = texts
  }

  private newMultiText(record: ObjectAttrs): DbMultiText {
    return this._drawing.createTempEntity<DbMultiText>(ObjectNameEnum.MultiText, record)
  }

  /**
   * An empty record gives no text, and one whose id the drawing knows gives the stored object
   * unchanged. Only a new one gets the parent and a format without signs: "<%= 12 %>" becomes
   * "12".
   */
  createAnnotation(item: TextItem | undefined, parentId: string | undefined): DbObject | undefined {
    if (isNullOrEmptyObj(item) || !item) return undefined
    if (typeof item === 'string') return this._drawing.getObject(item)
    const known = item.id ? this._drawing.getObject(item.id) : undefined
    if (known) return known
    const record = { ...item, parent_id: parentId, format: withoutSigns(item.format) }
    return this._drawing.createTempEntity(ObjectNameEnum.Annotation, record)
  }

  override clone(options: CloneOptions = {}): this {
    const copy = super.clone(options)
    const { multiTexts, annos } = copy.attrs
    // The copy may have brought children that its source no longer lists. With both lists empty
    // none of them is shown, so they are dropped.
    if (!multiTexts?.length && !annos?.length) copy._children = []
    // Copies that answer for their source go on naming its texts.
    else if (!options.keepsParents)
      copy.replaceAttrs({ ...copy.attrs, ...this.listOf([...copy.getMultiTexts(), ...copy.getAnnotations()]) }, true)
    return copy
  }

  // ----- the texts -----

  /** Only listed ones are shown; others wait for their deletion. */
  getMultiTexts(): DbMultiText[] {
    return this.attrs.multiTexts?.length ? this.childEntities().filter(isDbMultiText) : []
  }
  getAnnotations(): DbAnnotation[] {
    return this.attrs.annos?.length ? this.childEntities().filter(isDbAnnotation) : []
  }
  /**
   * A list counts as a whole: one name in it is enough for all children of that kind to be shown.
   * What is left here are mainly children of a kind whose list is empty.
   */
  unlistedTexts(): DbEntity[] {
    const listed = new Set<DbEntity>([...this.getMultiTexts(), ...this.getAnnotations()])
    return this.childEntities().filter((text) => !listed.has(text))
  }
  private get texts(): Text[] {
    return [...this.getMultiTexts(), ...this.getAnnotations()]
  }

  /** Gives each text its record, and makes those that are missing. */
  private renewTexts(
    texts: readonly DbEntity[],
    records: readonly ObjectAttrs[],
    make: (record: ObjectAttrs) => unknown,
  ): DbEntity[] {
    // Texts and records are paired by position. Three records for two texts rewrite both and make
    // a third; with fewer records than texts, the rest stay as they are. No text is ever removed
    // here.
    const renewed = [...texts]
    records.forEach((record, i) => {
      const text = texts[i]
      if (text) text.replaceAttrs(text.beforeSetAttrs({ ...record }))
      else renewed.push(make(record) as DbEntity)
    })
    return renewed
  }
  /**
   * The annotations are passed along untouched, because takeTexts() expects the shown texts of
   * both kinds.
   */
  updateMultiTextTextAttrs(records: readonly ObjectAttrs[]): void {
    const texts = this.renewTexts(this.getMultiTexts(), records, (record) => this.newMultiText(record))
    this.takeTexts([...texts, ...this.getAnnotations()])
  }
  updateAnnoTextAttrs(records: readonly ObjectAttrs[], parentId = this.id ?? this.cid ?? this._drawing.id): void {
    const texts = this.renewTexts(this.getAnnotations(), records, (record) => this.createAnnotation(record, parentId))
    this.takeTexts([...this.getMultiTexts(), ...texts])
  }
  private takeTexts(texts: DbEntity[]): void {
    // Must be counted before the children are set, since the getter reads them. As texts are only
    // ever added, an equal count means the same objects, and their names in the record still hold.
    const isLonger = texts.length > this.texts.length
    this.setChildEntities([...texts, ...this.unlistedTexts()])
    if (isLonger) this.replaceAttrs({ ...this.attrs, ...this.listOf(texts) })
  }

  /** An attribute of one text; `delta` gives what is written. */
  getTextPartStyle(key: string, index = 0): unknown {
    // The place counts through both kinds, multi-line texts first: after two of those, index 2 is
    // the first annotation. Negative places count from the end.
    const text = this.texts.at(index)
    if (!text) return null
    if (key === 'delta') return isDbMultiText(text) ? deltaText(text.attrs.delta) : text.attrs.format
    return text.attrs[key] ?? (key === 'color' ? this.attrs.color : undefined)
  }

  /** Of all texts, or of the one at this place among those of its kind. */
  setTextPartStyle(key: string, value: unknown, index?: number): void {
    // Each text gets a record, changed or not, so that the positions match in renewTexts(). With
    // index 1 and three texts, three records go out and only the second differs. As both kinds
    // count from 0, an index can reach one text of each.
    const records = (texts: Text[], change: ObjectAttrs) =>
      texts.map(({ attrs }, i) => (index === undefined || index === i ? { ...attrs, ...change } : attrs))
    const [texts, lines] = [this.getMultiTexts(), this.getAnnotations()]
    if (texts.length) this.updateMultiTextTextAttrs(records(texts, { [key]: value }))
    // A single line has no runs.
    const written = key === 'delta' ? { format: deltaText(value as string) } : { [key]: value }
    if (lines.length) this.updateAnnoTextAttrs(records(lines, written))
  }

  /**
   * Searches the stored texts instead of the pieces. The hit names this entity as its object but
   * keeps the textId that the text gave.
   */
  override getTextsBySearch(searchText: string): TextSearchResult[] {
    return this.texts.flatMap((text) =>
      text
        .getTextsBySearch(searchText)
        .map((hit) => ({ ...hit, canEdit: false, objectId: this.selId, objectType: 'dimension' as const })),
    )
  }

  // ----- references -----

  override getRefIds(): { type: RefIdType; value: string }[] {
    // Texts can have other styles than the entity itself. Those are added once each, and left out
    // if the record already names them.
    const styles = new Set(this.texts.flatMap(({ attrs }) => attrs.textStyleId || []))
    const found = super.getRefIds()
    const known = new Set(found.map(({ type, value }) => `${type}:${value}`))
    return [
      ...found,
      ...[...styles]
        .map((value) => ({ type: RefIdType.TextStyle, value }))
        .filter(({ type, value }) => !known.has(`${type}:${value}`)),
    ]
  }

  override checkUsingTextStyle(id: string): boolean {
    return this.texts.some((text) => text.checkUsingTextStyle(id))
  }

  // ----- properties -----

  override getPropertyByKey(key: string): unknown {
    // Reads from the first text only, while setProperty() writes to all of them.
    if (key in associated) return this.getTextPartStyle(associated[key])
    if (key !== 'textStyleId') return super.getPropertyByKey(key)
    // A style that the drawing can't find is reported as the standard one.
    return this._drawing.getTextStyleById(this.attrs.textStyleId)?.selId ?? this._drawing.getStandardTextStyleId()
  }

  override setProperty(key: string, value: unknown): void {
    if (key in associated) {
      // Plain content becomes a delta here; for annotations setTextPartStyle() turns it back into
      // text. These properties end here and are not passed on to the entity's own record.
      this.setTextPartStyle(associated[key], key === 'associatedTextContent' ? deltaOf(String(value)) : value)
      return
    }
    // The style belongs to the texts and to the entity, so it is written to the texts first and
    // then passed on like other properties.
    if (key === 'textStyleId') this.setTextPartStyle(key, value)
    super.setProperty(key, value)
  }
}
