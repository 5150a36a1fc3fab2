import { buildId, isId } from '#common/ids.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing.ts'
import { DbLayer } from '#database/core/layer.ts'
import type { DbObject } from '#database/core/object.ts'
import type { ObjectAttrs } from '#database/core/record.ts'
import { storedTypeName } from '#database/core/typeNames.ts'
import { replaceClientIds } from '#database/wire/records.ts'
import type { Change } from './changes.ts'

/** Puts the server's identifiers in place of this window's, in objects and in the records that leave. */
export class Naming {
  /** New objects that wait for their identifiers: others may name them after their deletion. */
  private readonly waiting = new Map<string, DbObject>()

  constructor(
    private readonly drawing: DbDrawing,
    private readonly onNamed: (object: DbObject) => void,
  ) {}

  typeCodeOf(object: DbObject): number {
    const typeName = storedTypeName(object.typeName, this.drawing.classes)
    const code = TypeEnum[typeName]
    if (code === undefined) throw new Error(`The server knows no type "${typeName}"`)
    return code
  }

  belongsToProject(object: DbObject): boolean {
    const { project } = this.drawing
    return Boolean(project?.id && object.attrs.parent_id === project.id)
  }

  postpone(fresh: readonly DbObject[]): void {
    for (const object of fresh) this.waiting.set(object.cid, object)
  }

  get isWaiting(): boolean {
    return this.waiting.size > 0
  }

  /** Nothing is on its way any more. */
  forget(): void {
    this.waiting.clear()
  }

  /** Gives new objects their identifiers and writes these wherever the objects of the commit name each other. */
  identify(fresh: readonly DbObject[], indexes: readonly number[], changes: readonly Change[]): void {
    if (!fresh.length) return
    const created = new Map<string, DbObject>()
    fresh.forEach((object, i) => {
      created.set(object.cid, object)
      this.name(object, indexes[i])
    })
    for (const { action, object } of changes) {
      if (action === 'destroy') continue
      const { isChanged } = object
      const isNamed = this.resolve(object.attrs) === object.attrs
      if (action === 'create' || !isNamed) object.updateAssociateCidToId(created)
      // What a class does not list among its references counts as well.
      const named = this.resolve(object.attrs)
      if (named !== object.attrs) object.replaceAttrs(named, true)
      if (!isChanged && object.originAttrs) object.setAttrsToOrigin()
    }
  }

  private name(object: DbObject, index: number): void {
    const { drawing } = this
    const owner = this.belongsToProject(object) ? drawing.project : drawing
    // Grips and layers are kept under the identifier.
    const hasGrips = drawing.selectSet.hasGripPoint(object)
    if (hasGrips) drawing.selectSet.removeGripPoints([object])
    object.setId(buildId(this.typeCodeOf(object), owner.id as string, index))
    if (hasGrips) drawing.selectSet.addGripPoints([object])
    if (object instanceof DbLayer && drawing.layers.includes(object)) drawing.addLayer(object)
    this.onNamed(object)
  }

  private readonly idOf = (cid: string): string | undefined => {
    const id = (this.waiting.get(cid) ?? this.drawing.getObject(cid))?.id
    return isId(id) ? id : undefined
  }

  /** The same record when it names nothing by a client identifier that has become known. */
  readonly resolve = <A extends ObjectAttrs>(record: A): A => replaceClientIds(record, this.idOf)

  /** A captured record as it can leave: with identifiers that were unknown when it was captured. */
  final(object: DbObject, record: ObjectAttrs): ObjectAttrs {
    const { id } = object
    if (record.cid === undefined && (!isId(id) || record.id === id)) return this.resolve(record)
    const { cid: _cid, ...rest } = record
    return this.resolve(isId(id) ? { ...rest, id } : rest)
  }
}
