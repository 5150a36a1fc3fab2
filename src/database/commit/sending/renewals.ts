import type { DbObject } from '#database/core/objects/object.ts'
import { isParametric, type ParametricEntity } from '#database/core/objects/parametric.ts'
import type { Batch } from './batch.ts'
import { isRenewal } from '../records/renewal.ts'

/** With `onlyWrong` what fits already isn't sent. */
export type BuildAnew = (objects: ParametricEntity[], onlyWrong?: boolean) => void

function taken(objects: Set<ParametricEntity>): ParametricEntity[] {
  const present = [...objects].filter((object) => !object.isDestroyed())
  objects.clear()
  return present
}

/**
 * New content for parametric objects that two people have changed: what they show has to follow both. It goes in commits
 * of its own, which are no steps. They are never carried over: when somebody has changed the object since, they are
 * thrown away, and built once more unless it is his turn. Otherwise pages would go on correcting each other.
 */
export class Renewals {
  /** Whose content is left to this page. */
  private readonly owed = new Set<DbObject>()
  /** They wait for the renewal that is on its way: one that builds on another would be refused without it. */
  private readonly next = new Set<ParametricEntity>()
  /** Beside these, or in them, somebody has worked without seeing what was done here. */
  private readonly unsure = new Set<ParametricEntity>()
  private remembered: readonly string[] = []

  constructor(
    private readonly build: BuildAnew,
    private readonly isOnItsWay: () => boolean,
    private readonly isIdle: () => boolean,
    /** Writes down what a later page has to see to, should this one end before. */
    private readonly note: (ids: string[]) => void = () => undefined,
  ) {}

  /** The same for what else may need new content until a work is done. */
  remember(ids: readonly string[]): void {
    this.remembered = ids
    this.writeDown()
  }

  private writeDown(): void {
    const waiting = [...this.next, ...this.unsure].map(({ selId }) => selId)
    this.note([...new Set([...this.remembered, ...waiting])])
  }

  renew(objects: Iterable<DbObject | undefined>): void {
    for (const object of objects)
      if (isParametric(object) && !object.isDestroyed()) {
        this.owed.add(object)
        this.next.add(object)
      }
    this.goOn()
  }

  /**
   * Whether these still fit together is seen when nothing is on its way any more. What does is left alone, so that two
   * pages which look at once come to an end.
   */
  check(objects: Iterable<DbObject>): void {
    for (const object of objects) if (isParametric(object)) this.unsure.add(object)
    this.writeDown()
  }

  /** Once the last one was answered. */
  goOn(): void {
    if (this.next.size && !this.isOnItsWay()) this.build(taken(this.next))
    if (this.unsure.size && this.isIdle()) this.build(taken(this.unsure), true)
    this.writeDown()
  }

  /** The server has it, or won't. */
  settled(batch: Batch): void {
    if (isRenewal(batch)) for (const { object } of batch.changes) this.owed.delete(object)
  }

  /** One was thrown away, or taken back with a refused step. */
  again(batch: Batch): void {
    if (!isRenewal(batch)) return
    const objects = batch.changes.map(({ object }) => object)
    this.check(objects)
    this.renew(objects.filter((object) => this.owed.has(object)))
  }

  /** A colleague has built the content of these blocks, while own batches waited that change the same objects. */
  follow(waiting: readonly Batch[], blocks: ReadonlySet<string>): void {
    const isBuilt = ({ attrs }: DbObject) => attrs.extractId !== undefined && blocks.has(attrs.extractId)
    const mixed = new Set<DbObject>()
    const renewing = new Set<DbObject>()
    for (const batch of waiting) {
      const { changes } = batch
      const own = new Set(changes.flatMap(({ action, object }) => (action === 'update' ? [] : object.parentId)))
      for (const { object } of changes)
        if (isRenewal(batch)) renewing.add(object)
        else if (isBuilt(object) && (own.has(object.attrs.extractId) || this.owed.has(object))) mixed.add(object)
    }
    // Then his content holds everything, unless it depends on neighbours that he hadn't seen.
    for (const object of this.owed)
      if (isBuilt(object) && !mixed.has(object)) {
        this.owed.delete(object)
        this.check([object])
      }
    for (const object of mixed) this.owed.add(object)
    this.renew([...mixed].filter((object) => !renewing.has(object)))
  }
}
