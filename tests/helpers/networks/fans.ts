/*
 * Draws ducts with fans, dampers and a capped upright duct, changes them by random acts, and
 * checks that the attached parts keep their place and size. It borrows the drawing and reading of
 * ducts from the ducts module. Soft connections, dampers and caps are all entities of one type, so
 * see first sorts them by their attributes. Fans and dampers are then also handed over as
 * fittings, which puts them under the common checks for fittings besides the ones defined here.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { type Check, commonActs, type Discipline } from './discipline.ts'
import { type Draughtsman, nameOf } from './draughtsman.ts'
import { DUCT, duct, ductOf, inside, systems, widths } from './ducts.ts'
import { type Fitting, fittingChecks, fittingOf, named, type Runs } from './fittings.ts'
import { near, place } from './shapes.ts'
import { act, changeOf, editOf } from './steps.ts'

/**
 * The place is the middle of the fan, from which the check of the connections measures half its
 * length to either side.
 */
interface Fan {
  id: string
  at: Point
  /** Along it, to the side of its second soft connection. */
  way: Point
  length: number
  width: number
  system: string
}
interface Soft {
  id: string
  at: Point
  length: number
  width: number
  system: string
  /**
   * Undefined when no fan can be named, which the check reports except after an undo.
   */
  fan?: string
}
interface Cap {
  id: string
  at: Point
  upright?: string
}
interface Network extends Runs {
  fans: Fan[]
  softs: Soft[]
  caps: Cap[]
  uprights: { id: string; at: Point }[]
}

const [FAN, VALVE, UPRIGHT] = ['fan', 'ariValve', 'standAirDuct']
const FITTINGS = ['airDuctElbow', 'airDuctTee', 'airDuctFourWay', 'reducer']
/**
 * The ids also serve for recognition: see tells a cap from a damper by the id of its symbol, so
 * these two must differ.
 */
const symbols = { fan: 's0:1:1', soft: 's0:1:2', damper: 's0:1:3', cap: 's0:1:4' }

/** A damper between ducts of two widths is as wide as the wider one. */
function damperOf(entity: DbEntity): Fitting {
  const { mouths, ...rest } = fittingOf(entity)
  // The mouth knows its duct by name only, so the width is looked up among the entities of the
  // drawing. It is undefined for a mouth without a duct.
  const widthOf = (name?: string) =>
    entity.drawing.entities().find((one) => nameOf(one) === name)?.attrs.customedProps.width as number | undefined
  const own = mouths.map(({ run }) => widthOf(run))
  // Only a damper that is exactly as wide as its widest duct gets the widths of its ducts. Between
  // ducts of 500 and 320, one of 500 is recorded with mouths of 500 and 320. One of 400 keeps 400
  // at both, so the mismatch stays visible to the checks. A mouth without a duct keeps its own
  // width.
  const isFilled = mouths.every(({ width }) => width === Math.max(...own.map((one) => one ?? 0)))
  return { ...rest, mouths: mouths.map((mouth, i) => ({ ...mouth, width: (isFilled && own[i]) || mouth.width })) }
}
function fanOf(entity: DbEntity): Fan {
  const { position: at, rotate, sx, customedProps } = entity.attrs
  const { length, width, system } = customedProps
  const angle = (rotate * Math.PI) / 180
  // A negative sx means mirrored, which turns the direction round. With rotate 90 and sx -1 the
  // way is (0, -1), apart from rounding.
  const side = Math.sign(sx)
  return {
    id: nameOf(entity),
    at,
    way: { x: side * Math.cos(angle), y: side * Math.sin(angle) },
    length,
    width,
    system,
  }
}

const connections: Check<Network> = {
  name: 'Soft connections',
  faults: ({ now: { fans, softs }, step }) =>
    softs.flatMap((soft) => {
      const fan = fans.find(({ id }) => id === soft.fan)
      if (!fan) return step?.act === 'undo' ? [] : [`${soft.id} belongs to no fan`]
      // From middle to middle it is half of each length: a fan of 400 and a connection of 200 lie
      // 300 apart.
      const away = (fan.length + soft.length) / 2
      // Either side will do, as a connection doesn't record on which one it belongs.
      const isThere = [1, -1].some((side) =>
        near(soft.at, { x: fan.at.x + side * away * fan.way.x, y: fan.at.y + side * away * fan.way.y }),
      )
      if (!isThere) return [`${soft.id} at ${place(soft.at)} has left ${fan.id} at ${place(fan.at)}`]
      // Two connections on the same side would each pass the test of place, so they are compared
      // with each other as well.
      const twin = softs.find((other) => other !== soft && other.fan === soft.fan && near(other.at, soft.at))
      if (twin) return [`${soft.id} and ${twin.id} lie on each other`]
      // A connection has to follow its fan in width and system, also after the fan has been
      // changed.
      const isAlike = soft.width === fan.width && soft.system === fan.system
      return isAlike ? [] : [`${soft.id} is ${soft.width} ${soft.system}, and ${fan.id} is ${fan.width} ${fan.system}`]
    }),
}

const caps: Check<Network> = {
  name: 'Caps on upright ducts',
  faults: ({ now, handled }) =>
    now.caps.flatMap(({ id, at, upright: name }) => {
      const upright = now.uprights.find((one) => one.id === name)
      // A cap whose upright duct is gone has nothing to be measured against and passes, as does
      // one that was moved by hand.
      return !upright || handled.has(id) || near(at, upright.at)
        ? []
        : [`${id} at ${place(at)} has left ${upright.id} at ${place(upright.at)}`]
    }),
}

const p = (x: number, y: number): Point => ({ x, y })
async function fan(person: Draughtsman, at: Point, width = 400): Promise<void> {
  const on = inside(person, at)
  const size = { length: 400, width, SoftConnection: 200, reducing: 300, modelNum: '' }
  // Without a point on a duct nothing is placed. The width is that of the fan and may differ from
  // the duct's, as with the first fan in draw: 400 in a duct of 500.
  if (on) await person.click('pipeFan', { symbolId: symbols.fan, airValveSymbolId: symbols.soft, ...size }, on)
}
async function damper(person: Draughtsman, at: Point): Promise<void> {
  const on = inside(person, at)
  if (on) await person.click('arrangeAirValve', { symbolId: symbols.damper, length: 300, width: 400 }, on)
}
async function upright(person: Draughtsman, at: Point, crossSectionType: string): Promise<void> {
  await person.click(UPRIGHT, { lineType: systems[0], crossSectionType, width: 400, height: 300 }, at)
  // The cap is placed by the same command as a damper, with another symbol. It is clicked where
  // the upright duct was just put, so the order matters.
  await person.click('arrangeAirValve', { symbolId: symbols.cap, length: 400 }, at)
}

async function draw(person: Draughtsman): Promise<void> {
  const names = { fan: '轴流式风机', soft: '软接头', damper: '防火阀', cap: '圆形风帽' }
  // All four symbols are added first, since the commands below refer to them by id.
  for (const [kind, id] of Object.entries(symbols))
    person.drawing.addSymbol(id, {
      ...{ id, description: names[kind as keyof typeof names] },
      nestedEntities: [{ typeName: 'line', x1: -500, y1: -500, x2: 500, y2: 500 }],
    })
  // This relies on the order of systems, whose first entry is also the one that upright uses.
  const [supply, exhaust] = systems
  await duct(person, { width: 500, lineType: supply }, p(0, 4000), p(10_000, 4000), p(10_000, 7500))
  await duct(person, { width: 400, lineType: supply }, p(6000, 4000), p(6000, 500))
  await duct(person, { width: 400, lineType: exhaust, crossSectionType: 'circle' }, p(0, 500), p(4500, 500))
  await fan(person, p(3000, 4000))
  await fan(person, p(2500, 500))
  for (const at of [p(8000, 4000), p(6000, 2000)]) await damper(person, at)
  await upright(person, p(1500, 6500), 'circle')
}

/**
 * A fan is in both lists: it sits in a duct, and has connections of its own.
 */
const found = { lines: [DUCT, FAN, UPRIGHT], others: [VALVE, FAN] }

/** Fans, dampers and what else sits in ducts or on them. */
export const fans: Discipline<Network> = {
  name: 'fans',
  ...found,
  draw,
  // For a part with several ends the duct at the first one counts. A part without ends there is
  // looked up by its own airDuctId.
  lineOf: ({ attrs: { customedProps }, drawing }) =>
    drawing.getObject(customedProps?.ends?.[0]?.airDuctId ?? customedProps?.airDuctId) as DbEntity | undefined,
  acts: {
    ...commonActs(found),
    duct: act(
      8,
      (dice) => ({ ...dice.run(), system: dice.pick(systems), width: dice.pick(widths) }),
      (person, { from, to, system, width }) => duct(person, { width, lineType: system }, from, to),
    ),
    'raise duct': {
      ...changeOf(DUCT, (dice) => [{ key: 'centerLineElevation', value: dice.pick([3000, 3400]) }]),
      weight: 3,
    },
    'change fan': changeOf(FAN, (dice) => [
      { key: 'width', value: dice.pick([300, 400, 500]) },
      { key: 'length', value: dice.pick([400, 600]) },
    ]),
    'edit fan': editOf(FAN, (dice) => [
      { width: dice.pick([300, 400, 500]) },
      { length: dice.pick([400, 600]) },
      { SoftConnection: dice.pick([150, 200]) },
      { reducing: dice.pick([200, 300]) },
    ]),
    'edit duct': {
      ...editOf(DUCT, (dice) => [
        { crossSectionType: dice.pick(['rect', 'circle']) },
        { width: dice.pick(widths) },
        { width: dice.pick(widths) },
        { lineType: dice.pick(systems) },
      ]),
      weight: 12,
    },
    fan: act(
      4,
      (dice) => ({ at: dice.place(), width: dice.pick([300, 400, 500]) }),
      (person, { at, width }) => fan(person, at, width),
    ),
    damper: act(
      4,
      (dice) => ({ at: dice.place() }),
      (person, { at }) => damper(person, at),
    ),
    upright: act(
      2,
      (dice) => ({ at: dice.place(), shape: dice.pick(['rect', 'circle']) }),
      (person, { at, shape }) => upright(person, at, shape),
    ),
  },
  see: (person) => {
    const valves = person.entities(VALVE)
    // A fanId marks a soft connection. What is neither that nor a cap is taken for a damper, so a
    // new kind of valve would be read as a damper too.
    const isSoft = ({ attrs }: DbEntity) => attrs.customedProps.fanId !== undefined
    const isCap = ({ attrs }: DbEntity) => attrs.symbolId === symbols.cap
    return {
      runs: person.entities(DUCT).map(ductOf),
      fittings: [
        ...person.entities(...FITTINGS, FAN).map(fittingOf),
        ...valves.filter((one) => !isSoft(one) && !isCap(one)).map(damperOf),
      ],
      fans: person.entities(FAN).map(fanOf),
      softs: valves.filter(isSoft).map((entity) => {
        // Width and system are read from the connection itself, not from its fan, or the
        // comparison of the two would prove nothing.
        const { length, width, system, fanId } = entity.attrs.customedProps
        return { id: nameOf(entity), at: entity.attrs.position, length, width, system, fan: named(entity, fanId) }
      }),
      caps: valves.filter(isCap).map((entity) => ({
        ...{ id: nameOf(entity), at: entity.attrs.position },
        upright: named(entity, entity.attrs.customedProps.ends[0]?.airDuctId),
      })),
      uprights: person.entities(UPRIGHT).map((entity) => ({ id: nameOf(entity), at: entity.attrs.position })),
    }
  },
  checks: [...fittingChecks, connections, caps],
}
