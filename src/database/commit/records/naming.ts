import { buildId, isCid, isId } from '#common/ids.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import { isPause, type Parts } from '#common/slices.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbLayer } from '#database/core/tables/layer.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { storedTypeName } from '#database/core/objects/typeNames.ts'
import { replaceClientIds } from '#database/wire/records.ts'
import type { Change } from './changes.ts'

/** Whether a client identifier may stand somewhere in a record. Most have none, and finding that out is quick. */
function mayNameClients(value: unknown): boolean {
  if (typeof value === 'string') return value.charCodeAt(0) === FIRST_LETTER ? isCid(value) : value.includes('"c')
  if (typeof value !== 'object' || value === null) return false
  if (Array.isArray(value)) return value.some(mayNameClients)
  for (const key in value) {
    if (key.charCodeAt(0) === FIRST_LETTER && isCid(key)) return true
    const inner = (value as Record<string, unknown>)[key]
    if (typeof inner !== 'number' && mayNameClients(inner)) return true
  }
  return false
}
const FIRST_LETTER = 'c'.charCodeAt(0)

/** Puts the server's identifiers in place of this window's, in objects and in the records that leave. */
export class Naming {
  /** New objects that wait for their identifiers: others may name them after their deletion. */
  private readonly waiting = new Map<string, DbObject>()
  private readonly typeCodes = new Map<string, number>()
  private hasRenamed = false

  constructor(
    private readonly drawing: DbDrawing,
    private readonly onNamed: (object: DbObject) => void,
  ) {}

  typeCodeOf({ typeName }: DbObject): number {
    let code = this.typeCodes.get(typeName)
    if (code !== undefined) return code
    const stored = storedTypeName(typeName, this.drawing.classes)
    code = TypeEnum[stored]
    if (code === undefined) throw new Error(`The server knows no type "${stored}"`)
    this.typeCodes.set(typeName, code)
    return code
  }

  belongsToProject(object: DbObject): boolean {
    const { project } = this.drawing
    return Boolean(project?.id && object.attrs.parent_id === project.id)
  }

  postpone(fresh: readonly DbObject[]): void {
    for (const object of fresh) this.waiting.set(object.cid, object)
  }

  /** False when everything on its way has left as it was captured. */
  get isBusy(): boolean {
    return this.waiting.size > 0 || this.hasRenamed
  }

  /** Nothing is on its way any more. */
  forget(): void {
    this.waiting.clear()
    this.hasRenamed = false
  }

  /** Gives new objects their identifiers and writes these wherever the objects of the commit name each other. */
  *identify(fresh: readonly DbObject[], indexes: readonly number[], changes: readonly Change[]): Parts<void> {
    if (!fresh.length) return
    const created = new Map<string, DbObject>()
    let done = 0
    for (const [i, object] of fresh.entries()) {
      created.set(object.cid, object)
      this.name(object, indexes[i])
      if (isPause(++done)) yield
    }
    for (const { action, object } of changes) {
      if (action === 'destroy') continue
      const { isChanged } = object
      const isNamed = this.resolve(object.attrs) === object.attrs
      if (action === 'create' || !isNamed) object.updateAssociateCidToId(created)
      // What a class does not list among its references counts as well.
      const named = this.resolve(object.attrs)
      if (named !== object.attrs) object.replaceAttrs(named, true)
      if (!isChanged && object.originAttrs) object.setAttrsToOrigin()
      if (isPause(++done)) yield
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
    const id = this.waiting.get(cid)?.id
    // A step that was done again may have made another one in its place.
    const present = isId(id) ? id : this.drawing.getObject(cid)?.id
    return isId(present) ? present : undefined
  }

  /** The same record when it names nothing by a client identifier that has become known. */
  readonly resolve = <A extends ObjectAttrs>(record: A): A =>
    mayNameClients(record) ? replaceClientIds(record, this.idOf) : record

  /** A captured record as it can leave: with identifiers that were unknown when it was captured. */
  final(object: DbObject, record: ObjectAttrs): ObjectAttrs {
    const next = this.resolve(this.identified(object, record))
    if (next !== record) this.hasRenamed = true
    return next
  }

  private identified({ id }: DbObject, record: ObjectAttrs): ObjectAttrs {
    if (record.cid === undefined && (record.id === id || !isId(id))) return record
    const { cid: _cid, ...rest } = record
    return isId(id) ? { ...rest, id } : rest
  }
}
