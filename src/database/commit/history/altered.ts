import { isCid, isId } from '#common/ids.ts'
import { boxesMeet } from '#geometry/base/bboxMath.ts'
import type { Bbox } from '#geometry/base/types.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Reads } from '#database/core/drawing/reads.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { type ObjectAttrs, sameData } from '#database/core/objects/record.ts'
import type { Change } from '../records/changes.ts'
import { textsIn } from '../records/namesInRecords.ts'
import { STRETCH } from './stretches.ts'

/** What stands in a block that a parametric object has made for itself is worked out from that object. */
function isContent(drawing: DbDrawing, { before, after, object }: Change): boolean {
  const owner = (after ?? before ?? object.attrs).parent_id
  return (object.attrs.anonymous ?? drawing.getObject(owner)?.attrs.anonymous) === true
}

/** A record without the names of what merely belongs to it. References show a block that somebody has chosen. */
function meaningOf(record: ObjectAttrs): ObjectAttrs {
  const { id: _id, cid: _cid, extractId, nestedEntities: _content, reactorIds: _followers, ...rest } = record
  return record.customedProps ? rest : { ...rest, extractId }
}
const isAlike = (a: ObjectAttrs | undefined, b: ObjectAttrs | undefined): boolean =>
  a === b || (a !== undefined && b !== undefined && sameData(meaningOf(a), meaningOf(b)))

const beforeOf = ({ action, before }: Change) => (action === 'create' ? undefined : before)
const afterOf = ({ action, after, object }: Change) => (action === 'destroy' ? undefined : (after ?? object.attrs))

/** The objects that a record names, but for those to which everything belongs. */
function* namesIn({
  id: _id,
  cid: _cid,
  parent_id: _parent,
  layerId: _layer,
  ...rest
}: ObjectAttrs): Generator<string> {
  for (const text of textsIn(rest)) if (isId(text) || isCid(text)) yield text
}

/** With what a step has to do, in short. */
export interface Touched {
  /** What it has changed, and not only built anew. */
  written: ReadonlySet<string>
  /** What stands in the records of that. */
  named: ReadonlySet<string>
}

export function touchedBy(drawing: DbDrawing, changes: readonly Change[]): Touched {
  const written = new Set<string>()
  const named = new Set<string>()
  for (const change of changes) {
    const [from, to] = [beforeOf(change), afterOf(change)]
    if (isContent(drawing, change) || isAlike(from, to)) continue
    written.add(change.object.selId)
    for (const record of [from, to]) for (const name of record ? namesIn(record) : []) named.add(name)
  }
  return { written, named }
}

function haveCommon(one: ReadonlySet<string>, other: ReadonlySet<string>): boolean {
  const [few, many] = one.size < other.size ? [one, other] : [other, one]
  for (const name of few) if (many.has(name)) return true
  return false
}

/** What isn't as it was when later steps were made: they read otherwise now if they had to do with any of it. */
export class Altered {
  private readonly names = new Set<string>()
  private readonly named = new Set<string>()
  private readonly kinds = new Set<string>()
  private readonly boxes: Bbox[] = []

  constructor(private readonly drawing: DbDrawing) {}

  /** Everything that a step has changed, in whichever direction it goes now. */
  addStep(changes: readonly Change[]): this {
    for (const change of changes)
      if (!isContent(this.drawing, change)) this.note(change.object, beforeOf(change), afterOf(change))
    this.noteContent(changes)
    return this
  }

  /** In what a step that was done again differs from what it had done before. */
  addDifference(former: readonly Change[], anew: readonly Change[]): this {
    const known = new Map(former.map((change) => [change.object.selId, change]))
    for (const change of anew) {
      const one = known.get(change.object.selId)
      known.delete(change.object.selId)
      if (!isContent(this.drawing, change)) this.note(change.object, one && afterOf(one), afterOf(change))
    }
    for (const change of known.values())
      if (!isContent(this.drawing, change)) this.note(change.object, afterOf(change), beforeOf(change))
    return this
  }

  private note(object: DbObject, from: ObjectAttrs | undefined, to: ObjectAttrs | undefined): void {
    if (isAlike(from, to)) return
    this.names.add(object.selId)
    if (object.attrs.sub_type) this.kinds.add(object.attrs.sub_type)
    for (const record of [from, to]) {
      for (const name of record ? namesIn(record) : []) this.named.add(name)
      if (record && object instanceof DbEntity) this.boxes.push(this.boxOf(object, record))
    }
  }

  private boxOf(object: DbEntity, record: ObjectAttrs): Bbox {
    const isShown = object.attrs === record && !object.isDestroyed()
    return isShown ? object.bbox() : this.drawing.createTempEntity<DbEntity>(object.typeName, record).bbox()
  }

  /** Of a wall that was only joined anew no more has changed than a corner. */
  private noteContent(changes: readonly Change[]): void {
    const owners = new Map<string | undefined, DbEntity>()
    for (const change of changes)
      if (change.object instanceof DbEntity && change.object.attrs.extractId)
        if (isAlike(beforeOf(change), afterOf(change)))
          // Where the thing itself is another one its whole place counts already.
          owners.set(change.object.attrs.extractId, change.object)
    const pieces = new Map<string, { object: DbEntity; record: ObjectAttrs; count: number }>()
    for (const { action, object, before, after } of owners.size ? changes : []) {
      const record = action === 'destroy' ? before : after
      if (action === 'update' || !record || !owners.has(record.parent_id) || !(object instanceof DbEntity)) continue
      const key = JSON.stringify(meaningOf(record))
      const piece = pieces.get(key) ?? { object, record, count: 0 }
      piece.count += action === 'create' ? 1 : -1
      pieces.set(key, piece)
    }
    for (const { object, record, count } of pieces.values()) {
      const owner = owners.get(record.parent_id) as DbEntity
      const { x = 0, y = 0 } = owner.attrs.position ?? {}
      if (count) this.boxes.push(x || y ? owner.bbox() : this.boxOf(object, record))
    }
  }

  /** Whether a step has read or written any of it. */
  meets({ commandName, reads }: { commandName: string; reads?: Reads }, { written, named }: Touched): boolean {
    const { names, boxes, kinds } = this
    if (!names.size && !boxes.length) return false
    // A side that is moved reaches as far as the plan.
    if (!reads || commandName === STRETCH) return true
    const { box } = reads
    return (
      reads.kinds?.some((kind) => kinds.has(kind)) ||
      haveCommon(names, written) ||
      haveCommon(names, named) ||
      haveCommon(this.named, written) ||
      (box !== undefined && boxes.some((one) => boxesMeet(one, box)))
    )
  }
}
