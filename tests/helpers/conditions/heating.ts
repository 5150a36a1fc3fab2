/*
 * Draws water and refrigerant pipes at several heights, puts valves and risers on them, and adds
 * an indoor unit and an upright duct with a level one leading to it. Heights are given per pipe,
 * so lines that cross in the plan pass above or below one another. The steps that move and turn
 * pipes look them up by place and so rely on the main pipe and its branch being drawn before.
 */
import type { Point } from '#geometry/base/types.ts'
import type { Plan } from './plan.ts'
import type { Work } from './trial.ts'

const [VALVE, UNIT] = ['a', 'b'].map((letter) => `s:1:${letter.repeat(32)}`)
const PIPE = 'condensatePipe'
const [SUPPLY, REFRIGERANT] = ['空冷供水', '冷媒管']

/**
 * `elevation` decides what passes over what: the main pipe and its branch share 3 and join, while
 * the others lie lower, at 2.5, 2.2 and 2.
 */
const pipe = ({ person }: Plan, elevation: number, ...points: Point[]) =>
  person.click('waterPipeLine', { pipeLine: SUPPLY, insideDiameter: 25, elevation }, ...points)
const valve = ({ person }: Plan, at: Point) => person.click('pipeValveAssembly', { symbolId: VALVE }, at)
/**
 * The first point is where the riser stands, the second where its text goes. `pipeType` tells
 * whether it carries water or refrigerant; the sizes for both are passed either way.
 */
const riser = ({ person }: Plan, pipeType: string, at: Point, text: Point) => {
  const sizes = { bottomElevation: 0, topElevation: 3, liquidPipe: 9.53, gasPipe: 15.88 }
  return person.click('waterStandpipe', { pipeType, isDimension: true, ...sizes }, at, text)
}

/** Pipes of heating and cooling with what stands on them, units, and upright ducts. */
export const heatingWork: Work = {
  symbols: async ({ person: { drawing } }) => {
    // A diagonal through the origin: `stroke(1)` spans 2 units and reaches the ports at x -1 and
    // 1, `stroke(400)` spans 800.
    const stroke = (half: number) => ({ typeName: 'line', x1: -half, y1: -half, x2: half, y2: half })
    const ports = [{ position: { x: -1, y: 0 } }, { position: { x: 1, y: 0 } }]
    drawing.addSymbol(VALVE, { id: VALVE, description: '闸阀', ports, nestedEntities: [stroke(1)] })
    drawing.addSymbol(UNIT, { id: UNIT, description: '室内机', nestedEntities: [stroke(400)] })
  },
  main: (plan) => pipe(plan, 3, plan.at(0, 4000), plan.at(10_000, 4000), plan.at(10_000, 7000)),
  // Starts on the main pipe at the same height, so this is a junction and not a crossing.
  branch: (plan) => pipe(plan, 3, plan.at(3000, 4000), plan.at(3000, 1000)),
  'pipe below it': (plan) => pipe(plan, 2.5, plan.at(6000, 500), plan.at(6000, 7500)),
  'pipe at a slant': (plan) => pipe(plan, 2, plan.at(500, 1500), plan.at(9500, 6500)),
  // Crosses the main pipe at (8000, 4000), 0.8 lower.
  refrigerant: (plan) =>
    plan.person.click(
      'refrigerantPipeDraw',
      { pipeLine: REFRIGERANT, liquid: 9.53, gas: 15.88, elevation: 2.2 },
      ...[plan.at(8000, 500), plan.at(8000, 7500)],
    ),
  valve: (plan) => valve(plan, plan.at(1500, 4000)),
  'valve across': (plan) => valve(plan, plan.at(10_000, 6000)),
  // Stands at the start of the main pipe, and its top of 3 equals that pipe's elevation.
  riser: (plan) => riser(plan, SUPPLY, plan.at(0, 4000), plan.at(500, 4700)),
  'riser of refrigerant': (plan) => riser(plan, REFRIGERANT, plan.at(8000, 500), plan.at(8500, 1200)),
  'several pipes': (plan) =>
    plan.person.click('multiPipeDraw', {}, plan.at(0, 10_000), plan.at(6000, 10_000), plan.at(6000, 10_800)),
  'a pipe pushed aside': (plan) => plan.person.move([plan.near(PIPE, 10_000, 5000)], plan.by(600, 0)),
  'a pipe turned': (plan) => plan.person.turn([plan.near(PIPE, 3000, 2000)], plan.at(3000, 4000)),
  'indoor unit': (plan) => plan.person.click('indoorUnit', { symbolId: UNIT }, plan.at(14_000, 1000)),
  'upright duct': (plan) => {
    const size = { crossSectionType: 'rect', width: 400, height: 300 }
    return plan.person.click('standAirDuct', { lineType: '送风', ...size }, plan.at(16_000, 1000))
  },
  'duct to it': (plan) => {
    const params = { width: 300, height: 200, lineType: '送风', crossSectionType: 'rect' }
    const side = { alignment: 'center', horizontalOffset: 0 }
    // Begins at the very place of the upright duct, so the two have to connect.
    return plan.person.click('drawAirDuct', { ...params, ...side }, plan.at(16_000, 1000), plan.at(20_000, 1000))
  },
  undo: (plan) => plan.person.replay('undo', 3),
}
