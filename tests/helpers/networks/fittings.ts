/*
 * Turns runs and fittings of a drawing into plain records and checks that they agree. The two
 * checks look at the same joints from opposite sides: one goes from mouths to the runs that they
 * name, the other from ends of runs to mouths that ought to name them. Both match by what nameOf
 * gives and not by ids of the drawing, so records have to be built with it throughout.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import type { Check } from './discipline.ts'
import { nameOf } from './draughtsman.ts'
import { type Line, partOf } from './joints.ts'
import { lengthOf, NEAR, near, place, shared, type Straight } from './shapes.ts'

/** What has a width and runs from one fitting to the next: ducts, trays. */
export interface Run extends Straight {
  system: string
  width: number
  height: number
  /** In the unit of its discipline. */
  level: number
}
export interface Fitting {
  id: string
  system: string
  mouths: { point: Point; way: Point; width: number; run?: string }[]
}
export interface Runs {
  runs: Run[]
  fittings: Fitting[]
}

/**
 * An id that is missing, unknown or of a destroyed entity gives undefined, so its mouth counts as
 * free.
 */
export const named = ({ drawing }: DbEntity, id?: string): string | undefined => {
  const found = id ? (drawing.getObject(id) as DbEntity | undefined) : undefined
  return found && !found.isDestroyed() ? nameOf(found) : undefined
}

interface Joined extends DbEntity {
  joint: { mouths: { point: Point; way: Point; width: number; partnerId?: string }[] }
}
export function fittingOf(entity: DbEntity): Fitting {
  const { systemType, system = systemType } = entity.attrs.customedProps
  const mouths = (entity as Joined).joint.mouths.map(({ partnerId, ...mouth }) => ({
    ...mouth,
    run: named(entity, partnerId),
  }))
  return { id: nameOf(entity), system, mouths }
}

/** Runs end at the mouths of fittings, each of which is a line of its own here. */
export const linesOf = ({ runs, fittings }: Runs): Line[] => [
  ...runs.map(({ id, start, end, width }) => ({ id, start, end, half: width / 2 })),
  ...fittings.flatMap(({ id, mouths: all }) => {
    // The middle is the mean of the mouths: (0, 0), (200, 0) and (100, 100) give about (100, 33).
    // Without mouths it is NaN, but then no line is made from it.
    const [x, y] = [all.map(({ point }) => point.x), all.map(({ point }) => point.y)].map(
      (values) => values.reduce((sum, one) => sum + one, 0) / all.length,
    )
    return all.map(({ point, run = '' }, i) => ({
      id: partOf(id, i),
      start: { x, y },
      end: point,
      half: 0,
      joins: run,
    }))
  }),
]

const mouths: Check<Runs> = {
  name: 'Ends in fittings',
  faults: ({ now: { runs, fittings } }) =>
    fittings.flatMap(({ id, system, mouths: all }) =>
      all.flatMap(({ point, way, width, run: name }) => {
        const run = runs.find((one) => one.id === name)
        // It names another fitting, or nothing.
        if (!run) return []
        const end = near(run.start, point) ? run.start : near(run.end, point) ? run.end : undefined
        if (!end) return [`${run.id} has left ${id} at ${place(point)}`]
        if (Math.abs(run.width - width) > NEAR) return [`${run.id} is ${run.width} wide, and ${width} at ${id}`]
        const far = end === run.start ? run.end : run.start
        // Going this far from the mouth along way, which has to be of length 1, must lead to the
        // other end. The tolerance grows with the length: a run of 6000 may miss by 101.
        const length = lengthOf(run)
        // Nobody sees less than a degree.
        const isStraight = near({ x: end.x + way.x * length, y: end.y + way.y * length }, far, 1 + length / 60)
        if (!isStraight) return [`${run.id} doesn't leave ${id} straight`]
        // A mouth that is free or names another fitting finds no run and makes this false, so the
        // system is judged only where runs fill all mouths.
        const isOneSystem = all.every((one) => runs.find((other) => other.id === one.run)?.system === run.system)
        return isOneSystem && system !== run.system ? [`${id} is ${system} between runs of ${run.system}`] : []
      }),
    ),
}

const ends: Check<Runs> = {
  name: 'Ends beside mouths',
  faults: ({ now: { runs, fittings }, before }) =>
    runs.flatMap((run) =>
      [run.start, run.end].flatMap((end) => {
        // A copy may have been put on what was there.
        if (runs.some((other) => other !== run && shared(run, other) > 1)) return []
        // A mouth names this end and touches it, so the other check judges the joint.
        if (fittings.some((one) => one.mouths.some((mouth) => mouth.run === run.id && near(mouth.point, end))))
          return []
        const far = end === run.start ? run.end : run.start
        return fittings.flatMap(({ id, mouths: all }) => {
          // Who puts a run to the other side of its fitting has taken it off.
          const former = before.fittings.find((one) => one.id === id)
          if (former?.mouths.some((mouth) => mouth.run === run.id)) return []
          const free = all.find((one) => !one.run && near(one.point, end, 0.01) && one.width === run.width)
          // The dot product reaches the full length only if the run leaves along way. From (0, 0)
          // to (1000, 0) a way of (1, 0) gives 1000, which passes 999.99, and (0, 1) gives 0.
          const isBefore = free && (far.x - end.x) * free.way.x + (far.y - end.y) * free.way.y > lengthOf(run) - 0.01
          // The first run found at any mouth stands for the level of the fitting. Without one it
          // is undefined, which equals no level, and nothing is reported.
          const level = runs.find((one) => all.some((mouth) => mouth.run === one.id))?.level
          return isBefore && level === run.level
            ? [`${run.id} ends at ${place(end)} in ${id}, which doesn't know it`]
            : []
        })
      }),
    ),
}

export const fittingChecks: readonly Check<Runs>[] = [mouths, ends]
