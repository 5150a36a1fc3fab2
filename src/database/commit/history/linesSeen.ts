import { isPause, type Parts } from '#common/slices.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { type ObjectAttrs, sameData } from '#database/core/objects/record.ts'
import { localTypeName } from '#database/core/objects/typeNames.ts'
import { countPointsBbox } from '#geometry/base/bboxMath.ts'
import type { Change } from '../records/changes.ts'
import type { Decision } from '../records/decision.ts'
import { endsOf, haveSameEnds, isJoinedLine } from '../records/joinedLines.ts'

/**
 * The lines that somebody had before him when he made a step, where they aren't what is there now. Of several steps that
 * are done again each meets others' work as it has become by the ones before.
 */
export class Seen {
  private readonly lines = new Map<string, { object: DbObject; before?: ObjectAttrs }>()
  /** Those among them that others have drawn. */
  private readonly drawn: ReadonlySet<string>
  /** Everything else that is new. */
  private readonly made = new Set<DbObject>()
  /** What others have changed, as he had it before him: so what he measures there can follow. */
  readonly shapes = new Map<DbObject, ObjectAttrs>()

  constructor(
    private readonly drawing: DbDrawing,
    theirs: readonly Change[] = [],
  ) {
    for (const change of theirs) this.see(change)
    this.drawn = new Set([...this.lines].flatMap(([name, { before }]) => (before ? [] : name)))
  }

  see(change: Change): void {
    this.note(change)
    const { action, object, before } = change
    if (action === 'update' && before) this.keepShape(object, before)
    if (action === 'create' && !isJoinedLine(object) && object.parentId === this.drawing.id) this.made.add(object)
  }

  keepShape(object: DbObject, shape: ObjectAttrs): void {
    if (!this.shapes.has(object)) this.shapes.set(object, shape)
  }

  private note({ action, object, before }: Change): void {
    // In blocks others may have drawn what lies alike there.
    if (!isJoinedLine(object) || object.parentId !== this.drawing.id) return
    const known = this.lines.get(object.selId)
    // What was taken away and has come back is the same line.
    if (known) known.object = object
    else this.lines.set(object.selId, { object, before: action === 'create' ? undefined : before })
  }

  /** A step was done again: as he had made it, and as it is now. */
  goOn(step: readonly Decision[], anew: readonly Change[]): void {
    for (const change of anew) this.note(change)
    // What passes make again is another object of the same name.
    for (const { action, object, payload } of step) {
      if (!object) continue
      const present = this.drawing.getObject(object.selId) ?? object
      if (action !== 'destroy' && (this.shapes.has(present) || (action === 'create' && this.hasGone(present, payload))))
        this.shapes.set(present, payload)
      if (isJoinedLine(object))
        this.lines.set(present.selId, { object: present, before: action === 'destroy' ? undefined : payload })
    }
  }

  /** Something new may have gone along with what others have moved. */
  private hasGone(object: DbObject, payload: ObjectAttrs): boolean {
    return object.parentId === this.drawing.id && !sameData(object.attrs, payload)
  }

  /** What others have done, as if they had begun when he had made all steps so far. */
  get theirs(): Change[] {
    return this.changes()
  }
  /** The same for a step that was made without it, though those before it were not. */
  get theirsAnew(): Change[] {
    return this.changes(this.drawn)
  }
  private changes(fresh?: ReadonlySet<string>): Change[] {
    const made = [...this.made].flatMap((object): Change[] =>
      object.isDestroyed() ? [] : [{ action: 'create', object, after: object.attrs }],
    )
    const lines = [...this.lines].flatMap(([name, { object, before: known }]): Change[] => {
      const before = fresh?.has(name) ? undefined : known
      const after = object.isDestroyed() ? undefined : object.attrs
      if (!before) return after ? [{ action: 'create', object, after }] : []
      if (!after) return [{ action: 'destroy', object, before }]
      return haveSameEnds(before, after) ? [] : [{ action: 'update', object, before, after }]
    })
    return [...lines, ...made]
  }
}

/** What a step's lines may end at. A later page can tell by them what others have moved meanwhile. */
export function* linesBeside(drawing: DbDrawing, step: readonly Change[]): Parts<Pick<Change, 'object' | 'own'>[]> {
  // After a step of thousands of objects that would hold up the page.
  if (drawing.dataStore.isBehind) return []
  const own = new Set(step.map(({ object }) => object))
  const found = new Set<DbObject>()
  let done = 0
  for (const { object, before, after } of step) {
    if (isPause(++done)) yield
    if (!isJoinedLine(object)) continue
    for (const ends of [endsOf(before), endsOf(after)])
      for (const other of ends ? drawing.searchEntities(countPointsBbox(ends)) : [])
        if (isJoinedLine(other) && !own.has(other)) found.add(other)
  }
  return [...found].map((object) => ({ object, own: object.originAttrs }))
}

/** What a later page knows of the time since a step was made. */
export interface Missed {
  /** The identifiers of what others have drawn. */
  made: readonly string[]
  /** The lines beside the step, as they were then. */
  beside: readonly ObjectAttrs[]
  /** A record as others have left it, also when they have deleted it in the end. */
  left(record: ObjectAttrs): ObjectAttrs
}

/** The same for a step of a closed page. */
export function lineChangesSince(
  drawing: DbDrawing,
  step: readonly Decision[],
  { made, beside, left }: Missed,
): Change[] {
  const own = new Set(step.map(({ payload }) => payload.id))
  const fresh = made.flatMap((id): Change[] => {
    const object = own.has(id) ? undefined : drawing.getObject(id)
    if (!object || object.isDestroyed() || object.parentId !== drawing.id) return []
    return [{ action: 'create', object, after: object.attrs }]
  })
  const changed = step.flatMap(({ action, type, from }) => (action === 'update' && from ? [{ type, from }] : []))
  const known = [...changed, ...beside.map((from) => ({ type: localTypeName(drawing, from), from }))]
  const moved = known.flatMap(({ type, from }): Change[] => {
    if (!type || !from.customedProps) return []
    const object = drawing.getObject(from.id)
    if (!object || object.isDestroyed()) {
      const gone = drawing.createTempEntity(type, from)
      if (!isJoinedLine(gone)) return []
      gone.isDestroyed(true)
      const after = left(from)
      // What ended at it has gone where they had moved it before.
      if (!haveSameEnds(from, after)) return [{ action: 'update', object: gone, before: from, after }]
      return [{ action: 'destroy', object: gone, before: from }]
    }
    if (!isJoinedLine(object) || haveSameEnds(from, object.attrs)) return []
    return [{ action: 'update', object, before: from, after: object.attrs }]
  })
  return [...moved, ...fresh]
}
