/*
 * Keeps an annotation as a record of plain parameters with child text entities, and derives its
 * lines from the parameters on request. A record gets its missing parameters in `beforeSetAttrs`,
 * and `createTextModel` moves its nested texts into `_children`. `makePieces` then joins the lines
 * from `toGeoSymbolDimension` with those children. Subclasses steer this by overriding the static
 * fields and that method. Scaling and a new ratio store parameters through `replaceAttrs`, while
 * `setTextAttrs` changes the children themselves.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import { DbEntity, type EntityAttrs } from '#database/core/objects/entity.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { ObjectAttrs, Recipe } from '#database/core/objects/record.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import { similarityOf } from '#database/entities/base/motions.ts'
import { lengthItem, sizeItem } from '#database/entities/base/propertyRows.ts'
import type { CloneOptions } from '#database/entities/block/copies.ts'
import { checkSimilar } from '#database/entities/block/similar.ts'
import { DbWithChildren } from '#database/entities/block/withChildren.ts'
import type { WithTextsAttrs } from '#database/entities/dimension/record.ts'
import { DbEntityWithText } from '#database/entities/dimension/withTexts.ts'
import { isDbMultiText } from '#database/entities/multiText/multiText.ts'
import type { MatrixRecord } from '#geometry/base/types.ts'
import { getLayerAttrsByType, type LayerTranslateKey } from '../layers.ts'
import type { GeoSymbolDimension } from './geoSymbolDimension.ts'

export interface SymbolDimensionAttrs extends WithTextsAttrs {
  customType?: string
  /** Sizes on paper become as many times larger in the drawing: 100 for 1:100. */
  drawingRatio: number
  /** Of the user's coordinate system in which it was drawn, in degrees: texts lie along it. */
  drawingRotate: number
  /** Height of its texts on paper. */
  fontSize: number
}

/**
 * An annotation whose parameters are plain attributes. Its lines are made from them whenever somebody asks, and its texts
 * are objects of their own.
 */
export class DbSymbolDimension<A extends SymbolDimensionAttrs = SymbolDimensionAttrs> extends DbEntityWithText<A> {
  static override readonly typeName: string = ObjectNameEnum.SymbolDimension
  static override readonly drawingAttributeName: string = 'symbolDimensions'
  /** Attributes that a record may lack. */
  static readonly defaultAttrs: object = {}
  /** Lengths on paper that grow when the annotation is scaled. */
  static readonly sizes: readonly string[] = ['fontSize']
  /** What its layer is for. */
  static readonly layerKey?: LayerTranslateKey

  /**
   * Statics are read through the constructor, so the values a subclass overrides apply; naming the
   * base class here would give its own.
   */
  protected get kind(): typeof DbSymbolDimension {
    return this.constructor as typeof DbSymbolDimension
  }

  override beforeSetAttrs(record: A): A {
    const { typeName, defaultAttrs } = this.kind
    const common = { drawingRatio: 100, drawingRotate: 0, fontSize: 3.5 }
    // Only undefined counts as missing: 0, null and an empty string stay. Defaults of a subclass
    // win over the common ones, so a `fontSize` of 5 there replaces 3.5. Each value is cloned, or
    // records would share one default object or array.
    for (const [key, value] of Object.entries({ ...common, ...defaultAttrs }))
      if (record[key] === undefined) Object.assign(record, { [key]: structuredClone(value) })
    if (typeName !== ObjectNameEnum.SymbolDimension) record.customType ??= typeName
    return super.beforeSetAttrs(record)
  }

  override getDefaultLayer(): LayerAttrs | undefined {
    const { layerKey } = this.kind
    return layerKey && getLayerAttrsByType(layerKey, this._drawing)
  }

  // ----- content -----

  toGeoSymbolDimension(): GeoSymbolDimension<any> | undefined {
    return undefined
  }
  /**
   * Lines come before texts, and without a geometry the texts stand alone.
   */
  protected makePieces(): DbEntity[] {
    const texts = this.childEntities()
    return [...(this.toGeoSymbolDimension()?.entities ?? []), ...texts]
  }

  override checkSimilar(target: DbEntity, tf?: MatrixRecord, tol = DEFAULT_TOL): boolean {
    const [own, its] = [this.entities(), (target as DbSymbolDimension).entities()]
    // Pieces are paired by position, so equal ones in another order don't match. The lengths must
    // agree first, since `every` walks only the own list: three pieces would otherwise match the
    // first three of five.
    return own.length === its.length && own.every((entity, i) => checkSimilar(entity, its[i], tf, tol))
  }

  /** Free texts hang at their upper left corner. */
  override explodeModel(): DbEntity[] {
    const free = super.explodeModel()
    for (const text of free)
      if (isDbMultiText(text))
        text.updateAttrs((draft) => {
          draft.alignment = 'start'
          draft.verticalMode = 3
        })
    return free
  }

  // ----- texts -----

  /** Texts that a record brings are taken as they are. */
  override createTextModel(attrs: A): void {
    if (attrs.nestedEntities?.length) this._children = this.makeChildren(attrs.nestedEntities)
    // Emptied in either case, so that `_children` alone holds the texts. A record that brings none
    // leaves the existing children in place.
    attrs.nestedEntities = []
  }
  protected override makeChildren(records: (ObjectAttrs | string)[]): DbEntity[] {
    // Strings are ids of texts already in the drawing, objects are records to build. Ids are
    // sorted as strings and come first: '9', a record, '10' gives '10', '9', then the built text.
    // Ids that lead to no entity drop out.
    const names = records.flatMap((record) => (typeof record === 'string' ? record : [])).sort()
    const texts = names.map((id) => this._drawing.getObject(id)).filter((text) => text instanceof DbEntity)
    return [...texts, ...super.makeChildren(records.flatMap((record) => (typeof record === 'string' ? [] : record)))]
  }

  override clone(options: CloneOptions = {}): this {
    // The base keeps only texts that the record lists.
    const copy = DbWithChildren.prototype.clone.call(this, options) as this
    copy._children ??= []
    return copy
  }

  /**
   * The index counts the children in their order; without it the recipe goes to each of them.
   */
  setTextAttrs(recipe: Recipe<EntityAttrs>, index?: number): void {
    this.childEntities().forEach((text, i) => {
      if (index === undefined || index === i) text.updateAttrs(recipe)
    })
    this.clearCaches()
  }

  protected textNamed({ id, cid }: ObjectAttrs): DbEntity | undefined {
    // A given id decides alone, with no second try by `cid`. The check for undefined keeps a
    // request with neither from matching a text that has no `cid`.
    return this.childEntities().find((text) => (id ? text.id === id : cid !== undefined && text.cid === cid))
  }
  getChildrenAttrsChangingText(textAttrs: ObjectAttrs): ObjectAttrs | undefined {
    const text = this.textNamed(textAttrs)
    return isDbMultiText(text) ? { ...text.attrs, ...textAttrs } : undefined
  }

  /** Before the new angle is stored. */
  changeDrawingRotate(_value: number): void {}

  // ----- moving -----

  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): DbEntity | void {
    // The base goes first, because the attributes spread below must already be the moved ones.
    super.transformBy(tf, skipChangedKeys)
    // A matrix that yields no similarity counts as factor 1 and leaves the sizes alone.
    const { factor = 1 } = similarityOf(tf) ?? {}
    if (factor === 1) return
    // Sizes that aren't numbers are skipped, as multiplying undefined would store NaN. With factor
    // 2 a `fontSize` of 3.5 becomes 7, while `drawingRatio` stays.
    const sizes = this.kind.sizes.filter((key) => typeof this.attrs[key] === 'number')
    const grown = Object.fromEntries(sizes.map((key) => [key, this.attrs[key] * factor]))
    this.replaceAttrs({ ...this.attrs, ...grown }, skipChangedKeys)
  }

  /** Sizes on paper stay. */
  drawingRatioChange(ratio: number): void {
    // Zero, negative, infinite and NaN ratios are ignored without an error. Going from 100 to 50
    // leaves `fontSize` at 3.5, but its height in the drawing falls from 350 to 175.
    if (ratio > 0 && Number.isFinite(ratio)) this.replaceAttrs({ ...this.attrs, drawingRatio: ratio })
  }

  // ----- properties -----

  override getProperty(): PropertyGroup[] {
    const [{ groupIntlId, items }] = super.getProperty()
    const own = [
      sizeItem('drawingRatio', 'arch.noun.outputScale'),
      lengthItem('drawingRotate', 'arch.noun.layoutCorner'),
    ]
    return [{ groupIntlId, items: [...items, ...own] }]
  }

  override setProperty(key: string, value: unknown): void {
    if (key === 'drawingRatio') this.drawingRatioChange(Number(value))
    else if (key === 'drawingRotate') {
      if (!Number.isFinite(Number(value))) return
      // Called before storing, so an override can still read the old angle: from 30 to 90 it can
      // turn things by 60.
      this.changeDrawingRotate(Number(value))
      super.setProperty(key, Number(value))
    } else super.setProperty(key, value)
  }
}

export const isDbSymbolDimension = (object: unknown): object is DbSymbolDimension => object instanceof DbSymbolDimension
