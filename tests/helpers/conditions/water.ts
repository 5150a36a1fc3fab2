/*
 * Lays down a pipe plan as a table of named steps, each taking the same `Plan`, that are meant to
 * run in the order in which they stand. Hardly any step keeps a reference to what it made: later
 * ones find a pipe again by a point near it, so moving a pipe or changing its coordinates breaks
 * the steps that look for it there. `pipe` and `size` shorten the two commands that are clicked
 * most, while longer dialogues drive the editor by selection, clicks and Enter and then wait for
 * `leave`.
 */
import type { Point } from '#geometry/base/types.ts'
import type { Plan } from './plan.ts'
import type { Work } from './trial.ts'

const PIPE = 'waterPipe'
const [SPRAY, SEWAGE] = ['喷淋', '污水']

/**
 * The pair holds the diameter first and the elevation second. The points are clicked in the order
 * given, which decides what is start and what is end.
 */
const pipe = ({ person }: Plan, pipeLine: string, [pipeDiameter, elevation]: readonly number[], ...points: Point[]) =>
  person.click(PIPE, { pipeLine, pipeDiameter, elevation }, ...points)
const size = ({ person }: Plan, dimStyle: string, ...points: Point[]) =>
  person.click('singlePipeDiameter', { dimStyle }, ...points)

/** Mains that fall, branches at their height and below, and what is written beside them. */
export const waterWork: Work = {
  main: (plan) => pipe(plan, SPRAY, [65, 3], plan.at(0, 0), plan.at(10_000, 0)),
  // Heights set as a property are written in thousandths of what the pipe command takes: 2900 here
  // against 3 above.
  fall: (plan) => plan.person.setProperty([plan.near(PIPE, 5000, 0)], 'endElevation', 2900),
  branch: (plan) => pipe(plan, SPRAY, [25, 3], plan.at(2000, 0), plan.at(2000, 3000)),
  'lower branch': (plan) => pipe(plan, SPRAY, [25, 2.5], plan.at(1000, 0), plan.at(1000, -3000)),
  'branch copied': (plan) => plan.person.copy([plan.near(PIPE, 2000, 2000)], plan.by(5500, 0)),
  'lower branch moved': (plan) => plan.person.move([plan.near(PIPE, 1000, -2000)], plan.by(3000, 0)),
  // With an even fall from 3000 to 2900 over 10 000, the main is at 2910 where x is 9000, so this
  // pipe at 2950 passes above it. At x 500 the main is still at 2995, and the same height passes
  // below.
  crossing: (plan) => pipe(plan, SEWAGE, [100, 2.95], plan.at(9000, -2000), plan.at(9000, 2000)),
  'crossing on the other side': (plan) => pipe(plan, SEWAGE, [100, 2.95], plan.at(500, -2000), plan.at(500, 2000)),
  // The last sprinkler, at x 11 500, stands beyond the end of the main at 10 000.
  sprinklers: ({ person, at }) =>
    person.change([], (transaction) => {
      for (const x of [3000, 6000, 11_500])
        transaction.newEntity('nozzle', { position: at(x, 2500), customedProps: { elevation: 3 } })
    }),
  'pipes to sprinklers': async ({ person, at }) => {
    const { editor, drawing } = person
    // Clears what earlier steps left selected, which would otherwise be handed to the command as
    // well.
    drawing.selectSet.reset()
    await editor.triggerCmd('deviceConnectPipe')
    const { x, y } = at(200, 0)
    editor.click(x, y)
    // The main has been clicked by now, so this selection answers the next question of the
    // command, and Enter closes it.
    drawing.selectSet.addEntities(person.entities('nozzle'))
    editor.key('Enter')
    await person.leave()
  },
  sizes: async (plan) => {
    const { editor, drawing } = plan.person
    drawing.selectSet.reset()
    // Here the pipe is selected before the command starts, unlike in the step before.
    drawing.selectSet.addEntities([plan.near(PIPE, 200, 0)])
    await editor.triggerCmd('sprayPipeDiameter', { params: { labelPipeDim: true } })
    editor.key('Enter')
    await plan.person.leave()
  },
  'sprinklers measured': async (plan) => {
    const { editor, drawing } = plan.person
    await editor.triggerCmd('nozzleSize')
    drawing.selectSet.addEntities(plan.person.entities('nozzle'))
    editor.key('Enter')
    const { x, y } = plan.at(6000, 4000)
    editor.move(x, y)
    editor.click(x, y)
    await plan.person.leave()
  },
  'size in the line': (plan) => size(plan, 'online', plan.at(9000, 1000), plan.at(9000, 1000)),
  'size on a leader': (plan) => size(plan, 'lead', plan.at(500, 1000), plan.at(1100, 1300)),
  'pipe with its size moved': (plan) => plan.person.move([plan.near(PIPE, 9000, 1000)], plan.by(400, 0)),
  'branch raised': (plan) => plan.person.setProperty([plan.near(PIPE, 2000, 2000)], 'startElevation', 3500),
  // The point lies on the second crossing, which runs along x 500 from y -2000 to 2000.
  slope: (plan) => plan.person.setProperty([plan.near(PIPE, 500, 1500)], 'slope', 0.02),
  'change of height': async ({ person, at }) => {
    const { editor } = person
    await editor.triggerCmd('buckleElbowUpDown')
    for (const { x, y } of [at(4700, 0), at(5000, 0)]) editor.click(x, y)
    editor.type('3.4')
    await person.leave()
  },
  sewer: (plan) => pipe(plan, SEWAGE, [100, -0.5], plan.at(0, 6000), plan.at(4000, 6000)),
  'sewer beyond': (plan) => pipe(plan, SEWAGE, [100, -0.5], plan.at(5000, 6000), plan.at(9000, 6000)),
  'fall of the sewer': (plan) => plan.person.setProperty([plan.near(PIPE, 2000, 6000)], 'slope', 0.01),
  'fall beyond': async (plan) => {
    // These heights carry on the slope of 0.01: from -500 at x 0 the first sewer comes to -540 at
    // 4000, and the same line reaches -550 at 5000 and -590 at 9000.
    for (const [key, height] of [
      ['startElevation', -550],
      ['endElevation', -590],
    ] as const)
      await plan.person.setProperty([plan.near(PIPE, 7000, 6000)], key, height)
  },
  'two sewers joined': ({ person, at }) => person.click('waterPipeConnect', {}, at(2000, 6000), at(7000, 6000)),
  'to the sewer': (plan) => pipe(plan, SEWAGE, [50, -0.5], plan.at(6000, 8000), plan.at(6000, 6000)),
  'a branch turned': (plan) => plan.person.turn([plan.near(PIPE, 2000, 2000)], plan.at(2000, 0)),
  // Has to stay behind the steps whose work it takes back.
  undo: (plan) => plan.person.replay('undo', 3),
  // One less than was undone, so the work ends with an operation still taken back.
  redo: (plan) => plan.person.replay('redo', 2),
}
