/*
 * Lights the selected rooms and stairs and wires them to a distribution box. The jig asks for the
 * box and then for the parts; `onEnd` loads the symbols, has `layOut` work out all places without
 * touching the drawing, and then stores devices, wires and wire marks in one transaction. Whatever
 * can refuse the work comes before that transaction, so a refusal leaves no half-finished layout
 * behind.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import { tell } from '#common/program/notify.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { loadSymbols } from '#database/library/symbolLibrary.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { midPoint } from '#geometry/base/vec.ts'
import { itemLength } from '#geometry/polyline/segments.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'
import { createDevices, DEVICE_SCALE } from '../../objects/devices/deviceRecord.ts'
import { createWires } from '../../objects/wires/createWires.ts'
import { findNearestPoint } from '../../objects/wires/wiredEntity.ts'
import { drawNumberOfWires } from '../../objects/wires/numberOfWires.ts'
import { type Fixture, lampsIn, shortestTree, switchFor } from './lightRules.ts'
import {
  doorsOf,
  endsOf,
  isDistributionBox,
  isDoor,
  isRoom,
  isStair,
  isWet,
  landingOf,
  pillarsOf,
  planOf,
} from './plan.ts'
import { symbols } from './symbols.ts'

const CATEGORY = '照明'
const LOOP = 'WL1'
/** Conductors that lead to a switch. Wires with three say nothing of them. */
const TO_SWITCH = 2

interface Answers {
  box: DbEntity[]
  parts: DbEntity[]
}

class AutoArrangeOfLightJig extends AskJig<Answers> {
  readonly questions: readonly Question<Answers>[] = [
    {
      ...{ key: 'box', kind: 'objects', ask: 'archElectrical.autoArrangeOfLight.DistributingBox' },
      options: { maxSelectionCount: 1, onlySelectByClick: true },
    },
    {
      ...{ key: 'parts', kind: 'objects', ask: 'archElectrical.autoArrangeOfLight.SelectRoom' },
      // Doors may be selected because switches are placed by them, but doors alone don't answer
      // the question: `refusal` asks for a room or stair.
      filter: (one) => isRoom(one) || isStair(one) || isDoor(one),
    },
  ]

  /** Says why it doesn't go on. */
  private get refusal(): string | undefined {
    const { data } = this.drawing.selectSet
    if (this.question?.key === 'box') return data.some(isDistributionBox) ? undefined : 'InvalidDistributingBox'
    return data.some((one) => isRoom(one) || isStair(one)) ? undefined : 'TipsOfRoom'
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    // The box is checked at whatever would end its question, since a single click does. The parts
    // are checked at Enter only, so the user can go on selecting until then.
    const isAnswered = source === 'enter' || this.question?.key === 'box'
    const refusal = isAnswered ? this.refusal : undefined
    if (!refusal) return super.canMoveToNextStage(stage, source)
    // Just one object may be selected for the box, so the wrong one is let go to make room for
    // another.
    if (this.question?.key === 'box') this.drawing.selectSet.reset()
    this.setHint(this.text(`archElectrical.autoArrangeOfLight.${refusal}`))
    return false
  }
}

interface Placed extends Fixture {
  symbolId: string
}
/** All that comes of the selection: what stands where, and which wires lead to switches. */
export interface LightLayout {
  lamps: Placed[]
  /**
   * `lamp` is the point of the lamp from which the wire to this switch starts.
   */
  switches: (Placed & { lamp: Point })[]
}

/**
 * `axis` is in radians. Rooms without a plan and stairs without a landing are passed over, so the
 * result may be empty.
 */
export function layOut(parts: readonly DbEntity[], axis = 0): LightLayout {
  const [rooms, stairs, doors] = [parts.filter(isRoom), parts.filter(isStair), parts.filter(isDoor)]
  const layout: LightLayout = { lamps: [], switches: [] }
  for (const room of rooms) {
    const plan = planOf(room)
    if (!plan) continue
    const symbolId = isWet(room) ? symbols.windproofLight : symbols.ceilingLight
    const lamps = lampsIn(plan, axis)
    layout.lamps.push(...lamps.map((lamp) => ({ ...lamp, symbolId })))
    const places = lamps.map(({ point }) => point)
    const pillars = pillarsOf(room, room.drawing)
    for (const door of doorsOf(room, doors, rooms)) {
      const place = switchFor(endsOf(door), plan, pillars)
      // Only the lamps of this room are in `places`, so a switch isn't wired to a nearer lamp
      // behind the wall. Without a place or a lamp there is no switch.
      const lamp = place && findNearestPoint(place.point, places)
      if (lamp) layout.switches.push({ ...place, lamp, symbolId: symbols.singlePoleSwitch })
    }
  }
  for (const stair of stairs) {
    const landing = landingOf(stair)
    if (!landing) continue
    const { flush, emergency, test } = landing
    layout.lamps.push(
      { ...flush, symbolId: symbols.flushCeilingLight },
      { ...emergency, symbolId: symbols.emergencyWallLight },
    )
    // The test switch of a stair belongs to its emergency lamp, not to the flush one.
    layout.switches.push({ ...test, lamp: emergency.point, symbolId: symbols.testSwitch })
  }
  return layout
}

/** Lamps, switches and the wires from a distribution box to all of them, in one step. */
export default class AutoArrangeOfLightCmd extends BaseCmd<Answers> {
  override initJig(attrs: this['attrs']) {
    return new AutoArrangeOfLightJig(attrs)
  }

  override async onEnd(answers?: Answers): Promise<unknown> {
    const { drawing } = this
    const [box] = answers?.box ?? []
    drawing.selectSet.reset()
    if (!answers || !box) return undefined
    // All symbols are needed, even those that this selection wouldn't use: one that is missing
    // refuses the whole layout below.
    const needed = Object.values(symbols)
    try {
      await loadSymbols(drawing, needed)
    } catch (error) {
      // A failed load doesn't end the command. If the drawing has the symbols already, the check
      // with `getSymbol` lets it go on.
      console.warn('The symbols could not be loaded', error)
    }
    // Others may have erased some of it meanwhile.
    const { currentRotate: layout } = this.view.coordinate
    const { lamps, switches } = layOut(
      answers.parts.filter((one) => !one.isDestroyed()),
      toRadian(layout),
    )
    // Missing lamps are told before missing symbols, since loading again wouldn't help a selection
    // without rooms.
    const refusal = !lamps.length
      ? 'archElectrical.autoArrangeOfLight.TipsOfRoom'
      : needed.some((id) => !drawing.getSymbol(id))
        ? 'archElectrical.autoArrangeOfLight.noSymbols'
        : undefined
    // A box that was erased during the loading ends the command without a message.
    if (refusal || box.isDestroyed()) {
      if (refusal) tell(refusal, {}, 'warning')
      return undefined
    }
    const scale = (DEVICE_SCALE / 100) * symbolRatio(this)
    const wire = (from: Point, to: Point) => ({ path: [from, to] as const, category: CATEGORY, loopNumber: LOOP })
    return commitChanges(this, 'AutoArrangeOfLightCmd', [], (transaction) => {
      createDevices(
        [...lamps, ...switches].map(({ point: position, rotate, symbolId }) => ({ position, rotate, symbolId, scale })),
        transaction,
      )
      const places = lamps.map(({ point }) => point)
      // The box feeds the nearest lamp, and the tree leads on from there to the others. With four
      // lamps and two switches that is one path from the box, three between lamps and two to
      // switches.
      const source = box.attrs.position as Point
      const first = findNearestPoint(source, places)
      if (first) createWires([wire(source, first)], transaction)
      createWires(
        shortestTree(places).map(([from, to]) => wire(places[from], places[to])),
        transaction,
      )
      for (const { point, lamp } of switches) {
        // One call for each switch, because its result tells which wires came of this path. One
        // path may give several wires, and the longest has the most room for the mark.
        const [longest] = createWires([wire(lamp, point)], transaction).sort((a, b) => lengthOf(b) - lengthOf(a))
        if (longest)
          drawNumberOfWires({ wire: longest, point: middleOf(longest), count: TO_SWITCH, layout }, transaction)
      }
    })
  }
}

type Wire = ReturnType<typeof createWires>[number]
const lengthOf = ({ pieces }: Wire): number => pieces.reduce((sum, item) => sum + itemLength(item), 0)
/**
 * Takes the middle of the first piece, so the point lies on the wire even when it has several
 * pieces.
 */
const middleOf = ({ pieces: [{ startPoint, endPoint }] }: Wire): Point => midPoint(startPoint, endPoint)
