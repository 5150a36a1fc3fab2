import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbObject } from '../objects/object.ts'
import type { ObjectAttrs } from '../objects/record.ts'
import type { DrawingContent } from './drawingContent.ts'

const kinds = {
  [ObjectNameEnum.Layer]: { table: 'layers', flag: 'isCurrentLayer' },
  [ObjectNameEnum.TextStyle]: { table: 'textStyles', flag: 'current' },
  [ObjectNameEnum.DimensionStyle]: { table: 'dimensionStyles', flag: 'current' },
} as const
type Kind = keyof typeof kinds

interface Flagged {
  object: DbObject
  before?: ObjectAttrs
  after?: ObjectAttrs
}

/**
 * The layer and the styles with which this window draws. The records tell with which a drawing opens; when a colleague
 * chooses others, they change, and the choice made here stays.
 */
export class Choices {
  private readonly chosen = new Map<string, DbObject>()

  constructor(private readonly drawing: DrawingContent) {}

  isCurrent(object: DbObject): boolean {
    const chosen = this.chosen.get(object.typeName)
    if (chosen && !chosen.isDestroyed()) return chosen === object
    return Boolean(object.attrs[kinds[object.typeName as Kind]?.flag ?? 'current'])
  }

  private currentOf(kind: Kind): DbObject[] {
    const { externalReferenceManager: references } = this.drawing
    return (this.drawing[kinds[kind].table] as DbObject[]).filter(
      (one) => this.isCurrent(one) && !references?.externalReferenceDrawing.has(one.attrs.parent_id ?? ''),
    )
  }

  /** Once the drawing is loaded. Two people may have chosen at once, and the records name both. */
  begin(): void {
    for (const kind of Object.keys(kinds) as Kind[]) {
      const [current, ...others] = this.currentOf(kind)
      if (others.length) this.chosen.set(kind, current)
    }
  }

  /** Before changes of others are shown. */
  keep(changes: readonly Flagged[]): void {
    for (const kind of Object.keys(kinds) as Kind[]) {
      const { flag } = kinds[kind]
      const isOther = ({ object, before, after }: Flagged) =>
        object.typeName === kind && Boolean(before?.[flag]) !== Boolean(after?.[flag])
      if (!changes.some(isOther)) continue
      const [current] = this.currentOf(kind)
      if (current) this.chosen.set(kind, current)
    }
  }

  /** Before own changes are shown. */
  follow(changes: readonly Flagged[]): void {
    if (!this.chosen.size) return
    for (const { object, before, after } of changes) {
      const flag = kinds[object.typeName as Kind]?.flag
      if (flag && after?.[flag] && !before?.[flag]) this.chosen.set(object.typeName, object)
    }
  }

  /** What the records name already, since a colleague has chosen it. */
  choose(object: DbObject): void {
    if (this.isCurrent(object)) return
    this.chosen.set(object.typeName, object)
    const { events } = this.drawing
    if (object.typeName === ObjectNameEnum.Layer) this.drawing.layersChanged()
    else if (object.typeName === ObjectNameEnum.TextStyle) events.onTextStyleUpdate.dispatch()
    else events.onDimStyleUpdate.dispatch()
  }
}
