import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbObject } from '../objects/object.ts'
import { isChosen, isMarked, type Marked } from './currentMarks.ts'
import type { DrawingContent } from './drawingContent.ts'

const tables = {
  [ObjectNameEnum.Layer]: 'layers',
  [ObjectNameEnum.TextStyle]: 'textStyles',
  [ObjectNameEnum.DimensionStyle]: 'dimensionStyles',
} as const
type Kind = keyof typeof tables
const kinds = Object.keys(tables) as Kind[]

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
    return isMarked(object, object.attrs)
  }

  private currentOf(kind: Kind): DbObject[] {
    const { externalReferenceManager: references } = this.drawing
    return (this.drawing[tables[kind]] as DbObject[]).filter(
      (one) => this.isCurrent(one) && !references?.externalReferenceDrawing.has(one.attrs.parent_id ?? ''),
    )
  }

  /** Once the drawing is loaded. Two people may have chosen at once, and the records name both. */
  begin(): void {
    for (const kind of kinds) {
      const [current, ...others] = this.currentOf(kind)
      if (others.length) this.chosen.set(kind, current)
    }
  }

  /** Before changes of others are shown. */
  keep(changes: readonly Marked[]): void {
    for (const kind of kinds) {
      const isOther = ({ object, before, after }: Marked) =>
        object.typeName === kind && isMarked(object, before) !== isMarked(object, after)
      if (!changes.some(isOther)) continue
      const [current] = this.currentOf(kind)
      if (current) this.chosen.set(kind, current)
    }
  }

  /** Before own changes are shown. */
  follow(changes: readonly Marked[]): void {
    if (!this.chosen.size) return
    for (const change of changes)
      if (change.object.typeName in tables && isChosen(change)) this.chosen.set(change.object.typeName, change.object)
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
