import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DbEntity, type EntityAttrs } from '#database/core/objects/entity.ts'
import type { CmdTypeEnum } from '#database/core/objects/enums.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { DbLayer } from '#database/core/tables/layer.ts'
import type { IdMap } from '#database/core/references/refs.ts'
import type { CloneOptions } from './copies.ts'
import { entityOf, recordsOf, sortNestedEntities } from './nestedRecords.ts'

export interface WithChildrenAttrs extends EntityAttrs {
  /** Only while a record is handed over: they become objects of their own. */
  nestedEntities?: ObjectAttrs[]
}

export type Cloned = DbEntity & {
  /** Of the child that this one was copied from. */
  cloneEntityId?: string
  cloneEntityCid?: string
}

/** An entity with entities of its own, such as the texts of a block reference. They are stored beside it. */
export abstract class DbWithChildren<A extends WithChildrenAttrs = WithChildrenAttrs> extends DbEntity<A> {
  declare protected _children?: DbEntity[]

  /** The layer of an object that names none, as a record, or by its name among the registered ones. */
  getDefaultLayer?(): (Partial<EntityAttrs> & { name: string }) | undefined
  getLayerName?(): string | undefined

  private get layerOfKind() {
    return this.getDefaultLayer?.() ?? this._drawing.layerAttrsMap.get(this.getLayerName?.() ?? '')
  }
  override get isOnLayerOfKind(): boolean {
    return !this.attrs.layerId && Boolean(this.layerOfKind?.name)
  }
  /** Objects of a discipline have layers of their own, which the drawing gets with the first of them. */
  override get layer(): DbLayer | undefined {
    if (this.attrs.layerId || this._layer) return super.layer
    const record = this.layerOfKind
    if (!record?.name) return super.layer
    this._layer =
      this._drawing.drawingLayers.find(({ name }) => name === record.name) ??
      this._drawing.createTempEntity<DbLayer>(ObjectNameEnum.Layer, {
        ...structuredClone(record),
        parent_id: this._drawing.layerParent,
      })
    return this._layer
  }

  override beforeSetAttrs(record: A): A {
    const filled = super.beforeSetAttrs(record)
    if (filled.nestedEntities?.length) this._children = this.makeChildren(filled.nestedEntities)
    filled.nestedEntities = []
    return filled
  }

  protected makeChildren(records: ObjectAttrs[]): DbEntity[] {
    const drawing = this._drawing
    // Only while an object is being made has it no record yet.
    const isKnown = this._originAttrs !== undefined && drawing.getObject(this.id) === this
    return sortNestedEntities(records).flatMap((record) => {
      const known = record.id ? drawing.getObject(record.id) : undefined
      if (known instanceof DbEntity && isKnown && this._children?.includes(known)) {
        known.replaceAttrs(known.beforeSetAttrs({ ...record }))
        return known
      }
      // A stored child has one object in the drawing; copies made from its record are others.
      return entityOf(drawing, record, record.id && !known ? 'normal' : 'temp') ?? []
    })
  }

  override childEntities(): DbEntity[] {
    return this._children ?? []
  }
  override setChildEntities(list: DbEntity[]): void {
    this._children = list
    this.clearCaches()
  }
  /** With those of all that it shows. */
  override someLayer(test: (layer: DbLayer | undefined) => boolean): boolean {
    return test(this.layer) || this.childEntities().some((child) => child.someLayer(test))
  }
  /** What a preview hands over child by child. */
  addEntity(child: DbEntity): void {
    this.addChildEntities([child])
  }

  /** A child may answer an entity that takes its place. */
  protected eachChild(work: (child: DbEntity) => DbEntity | void): void {
    if (!this._children?.length) return
    this._children = this._children.map((child) => work(child) ?? child)
  }

  override clone(options: CloneOptions = {}): this {
    const copy = super.clone(options)
    if (options.clearNestedEntities) return copy
    copy._children = this.childEntities().map((child) => {
      const inner = child.clone(options) as Cloned
      if (options.keepsParents) return inner
      inner.setParentId(copy.selId, true)
      inner.cloneEntityId = child.id
      inner.cloneEntityCid = child.cid
      return inner
    })
    return copy
  }

  override toJSON(onlyChangedKeys = false): A {
    const record = super.toJSON(onlyChangedKeys)
    if (this._children?.length) record.nestedEntities = recordsOf(this._children)
    else delete record.nestedEntities
    return record
  }

  override updateRefIds(idMap: IdMap): void {
    super.updateRefIds(idMap)
    for (const child of this.childEntities()) child.updateRefIds(idMap)
  }

  /** Hatches end at what it shows. */
  override isSpecialCmd(kind: CmdTypeEnum): boolean {
    return kind === 'HATCH'
  }

  /** Children name layers that only the parent's drawing may know. */
  getLayerFromParent(layerId: string) {
    const parent = this.parent as (DbObject & { getLayerFromParent?(id: string): any }) | undefined
    return parent?.getLayerFromParent?.(layerId)
  }
}
