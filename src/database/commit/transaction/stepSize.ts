import { MAX_STEP_CHANGES, MAX_STEP_SIGNS } from '#common/limits.ts'
import { countWithChildren } from '#database/core/objects/capabilities.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { type BlockDefinition, definitionOf, isParametric } from '#database/core/objects/parametric.ts'

/** So many are never too much, unless each of them is huge. */
const FEW = 5000
/** What stands around each record on its way. */
const SIGNS_AROUND = 60
/** Writing down all records takes its time: one of so many tells whether it is worth it. */
const SAMPLE = 8
const SURELY_FITS = 0.5
const NEARLY = 0.9

/** Changes of a step, and the signs of their records. */
class Load {
  changes = 0
  private written = 0
  private measured = 0

  constructor(private readonly every: number) {}

  add({ attrs }: DbObject, times = 1): void {
    if (this.changes % this.every < times) {
      this.written += times * (JSON.stringify(attrs).length + SIGNS_AROUND)
      this.measured += times
    }
    this.changes += times
  }
  get signs(): number {
    return this.measured && (this.written / this.measured) * this.changes
  }
  /** With what it has of its own; the content of its block is `renewed` so often. */
  addWhole(entity: DbEntity, times: number, renewed: number): void {
    this.add(entity, times)
    for (const child of entity.childEntities()) this.addWhole(child, times, renewed)
    const block = definitionOf(entity)
    if (!block?.attrs.anonymous) return
    this.add(block)
    for (const inner of block.entities()) this.addWhole(inner, renewed, renewed)
  }
}

const shareOf = (changes: number, signs: number) => Math.max(changes / MAX_STEP_CHANGES, signs / MAX_STEP_SIGNS)
function measured(shareWith: (every: number) => number): number {
  const share = shareWith(SAMPLE)
  return share < SURELY_FITS ? share : shareWith(1)
}

function shareOfModels(models: readonly DbObject[], renewed: number, every: number): number {
  const load = new Load(every)
  for (const model of models)
    if (model instanceof DbEntity) load.addWhole(model, 1, renewed)
    else load.add(model)
  return shareOf(load.changes, load.signs)
}
/** The share of the largest step that these take with what their blocks hold, which is `renewed` so often. */
export const shareOfStep = (models: readonly DbObject[], renewed: number): number =>
  measured((every) => shareOfModels(models, renewed, every))

/** Whether these may be too much for a step that builds all their content anew. */
export const isNearlyTooMuch = (models: readonly DbObject[]): boolean =>
  models.length > FEW && shareOfModels(models, 2, SAMPLE) > NEARLY

/** How many identifiers copies of these need, with some for what they may change where they come to lie. */
export const namesForCopies = (models: readonly DbEntity[]): number =>
  Math.ceil(1.1 * (models.length + countWithChildren(models)))

/** How many objects like these one step can take; nothing when it takes all of them. `changes` are those that they need. */
export function mostOf(count: number, shareOfThem: () => number, changes = count): number | undefined {
  const share = changes > FEW ? shareOfThem() : 0
  if (share <= 1) return undefined
  // A round number.
  const digits = 10 ** Math.max(0, Math.floor(Math.log10(count / share)) - 1)
  return Math.max(1, Math.floor(count / share / digits) * digits)
}

/** The stored block whose content is built anew before the step is sent. */
function blockToRenew(object: DbObject): BlockDefinition | undefined {
  const block = isParametric(object) && object.needUpdateAnonymous ? definitionOf(object) : undefined
  return block?.attrs.anonymous && block.id ? block : undefined
}

interface Queued {
  readonly createItems: ReadonlyMap<string, DbObject>
  readonly updateItems: ReadonlyMap<string, DbObject>
  readonly destroyItems: ReadonlyMap<string, DbObject>
}

/** The same share for what a command has queued, before anything follows from it. */
export const shareOfQueued = ({ createItems, updateItems, destroyItems }: Queued): number =>
  measured((every) => {
    const [made, changed, gone] = [new Load(every), new Load(every), new Load(every)]
    for (const object of createItems.values()) made.add(object)
    for (const object of destroyItems.values()) gone.add(object)
    for (const object of updateItems.values()) {
      if (object.isChanged) changed.add(object)
      for (const inner of blockToRenew(object)?.entities() ?? []) {
        made.add(inner)
        gone.add(inner)
      }
    }
    // Of what goes only the names are sent, but an undo brings it back in one step.
    const signs = changed.signs + Math.max(made.signs, gone.signs)
    return shareOf(made.changes + changed.changes + gone.changes, signs)
  })
