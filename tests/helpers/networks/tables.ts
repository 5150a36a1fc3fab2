/*
 * Draws four column tables side by side, each a frame with a column section in its upper cell, and
 * has the program put bars into the sections and write them into the rows beneath. Acts move
 * everything, resize sections, undo, redo or fill again. Reading goes frame by frame: the section
 * and the texts inside its box make one entry. The check works out bars and stirrups for that
 * section with a calculation of its own and compares them with the third and fourth text.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { itemsThrough } from '#geometry/polyline/items.ts'
import { TABLE_LINES, TABLE_TEXTS } from '#plugins/structure/commands/tables/emptyTable.ts'
import { contentOf } from '#plugins/structure/commands/tables/fillColumnTable.ts'
import { LayerFuncEnum } from '#plugins/structure/names.ts'
import { queueDrawn } from '#plugins/structure/shared/drawn.ts'
import type { Check, Discipline } from './discipline.ts'
import { commonActs } from './discipline.ts'
import type { Draughtsman } from './draughtsman.ts'
import { act, changeOf } from './steps.ts'

interface Listed {
  /** Of its section. */
  width: number
  height: number
  /** From the upper row to the lower one. */
  texts: string[]
}
interface Network {
  tables: Listed[]
}

const SECTION = ObjectNameEnum.Rect
const WIDTH = 3000
const sizes = [300, 400, 500, 600]

/** In square millimetres. */
const areaOf = (diameter: number) => (Math.PI / 4) * diameter ** 2
const bars = [12, 14, 16, 18, 20, 22, 25, 28, 32]
/** The weakest first, in square millimetres for each millimetre of height. */
const stirrups = [8, 10, 12, 14, 16]
  .flatMap((diameter) => [100, 150, 200].map((spacing) => ({ diameter, spacing })))
  .map(({ diameter, spacing }) => ({ text: `${diameter}@${spacing}`, steel: areaOf(diameter) / spacing }))
  .sort((a, b) => a.steel - b.steel)

/** By hand, for C30, HPB300 and a characteristic value of 0.1: 1 % of the section in bars, and one hoop in its cover. */
function right({ width, height }: Listed, count: number): [bars: string, stirrup: string] {
  // Takes the number of bars as the table gives it and looks for the thinnest that suffices. A
  // section of 300 × 500 needs 1500: six of 16 give 1206, six of 18 give 1527, so the answer is "6
  // 18".
  const diameter = bars.find((one) => count * areaOf(one) >= 0.01 * width * height)
  const core = (width - 56) * (height - 56)
  const hoop = 2 * (width - 48) + 2 * (height - 48)
  const need = (((0.1 * 14.3) / 270) * core) / hoop
  // The list is sorted by steel, so the first that suffices is the weakest. For 300 × 500 the need
  // is about 0.41: 10@200 has 0.39 and falls short, 8@100 has 0.50 and is taken.
  return [`${count} ${diameter}`, stirrups.find(({ steel }) => steel >= need)?.text ?? '']
}

const filled: Check<Network> = {
  name: 'Tables of columns',
  faults({ now: { tables }, step }) {
    // A resized section differs from its table until the next filling, so only that step, or no
    // step at all, is judged.
    if (step && step.act !== 'fill') return []
    return tables.flatMap((table) => {
      const { texts, width, height } = table
      if (texts.length !== 4) return [`The table of ${width} × ${height} has the texts ${texts}`]
      // Without a leading number the count becomes NaN, no bar is found, and the table is
      // reported.
      const [count] = /^\d+/.exec(texts[2]) ?? []
      // Whatever stands between count and diameter becomes one space, and whatever stands before
      // the stirrup's first digit is dropped, so that both texts have the form that right gives.
      const said = [texts[2].replace(/\D+/, ' '), texts[3].replace(/^\D+/, '')]
      const own = right(table, Number(count))
      return said.join() === own.join() ? [] : [`The table of ${width} × ${height} has ${said}, and needs ${own}`]
    })
  },
}

const p = (x: number, y: number): Point => ({ x, y })
/** Four rows for texts beneath a cell for the section, along one line. */
function frameAt(x: number) {
  const far = x + WIDTH
  // Every other row runs backwards, so the single line climbs along the sides and never crosses a
  // cell aslant: (x, 400), (far, 400), (far, 800), (x, 800) and so on.
  const rows = [400, 800, 1200, 1600].flatMap((y, i) => (i % 2 ? [far, x] : [x, far]).map((at) => p(at, y)))
  return itemsThrough([p(x, 4600), p(far, 4600), p(far, 0), p(x, 0), p(x, 4600), p(x, 0), ...rows])
}
export const framesOf = (person: Draughtsman) =>
  person.entities(ObjectNameEnum.PolylinePlus).filter(({ layer }) => layer?.name === TABLE_LINES.name)

/** Bars into all sections, then what they are into the tables. */
async function fill(person: Draughtsman): Promise<void> {
  const { drawing, editor } = person
  for (const [command, chosen] of [
    ['anyWallColumn', person.entities(SECTION)],
    ['fillColumnTable', framesOf(person)],
  ] as const) {
    // The commands get their objects through the selection, so the sections chosen for the first
    // must not remain for the second.
    drawing.selectSet.reset()
    drawing.selectSet.addEntities([...chosen])
    await editor.triggerCmd(command)
    editor.key('Enter')
    await editor.settled()
    await person.leave()
  }
}
function listedIn(person: Draughtsman, frame: DbEntity): Listed[] {
  const { minX, minY, maxX, maxY } = frame.bbox()
  // Points on the border are outside, which keeps neighbouring frames apart where they share a
  // side.
  const isIn = ({ x, y }: Point) => x > minX && x < maxX && y > minY && y < maxY
  const section = person.entities(SECTION).find(({ attrs: { x, y } }) => isIn({ x, y }))
  const texts = person
    .entities()
    .filter(({ layer, attrs }) => layer?.name === TABLE_TEXTS.name && isIn(attrs.position))
    .sort((a, b) => b.attrs.position.y - a.attrs.position.y)
  const { width, height } = section?.attrs ?? {}
  // A frame without a section gives no entry, so the check passes over it.
  return section ? [{ width, height, texts: texts.map(contentOf) }] : []
}

/**
 * Only these three of the common acts are used. The move is widened below to a window around
 * everything, so frames, sections and texts stay together.
 */
const { 'move all in': moving, undo, redo } = commonActs({ lines: [SECTION], others: [] })

/** Tables of columns with their sections, filled anew after each change. */
export const tables: Discipline<Network> = {
  name: 'tables',
  lines: [SECTION],
  others: [],
  lineOf: () => undefined,
  async draw(person) {
    await person.change([], (transaction) => {
      queueDrawn(
        transaction,
        sizes.flatMap((width, i) => [
          { typeName: ObjectNameEnum.PolylinePlus, closed: false, dataArray: frameAt(i * WIDTH), layer: TABLE_LINES },
          {
            ...{ typeName: SECTION, x: i * WIDTH + 1000, y: 3600, width, height: 500, angle: 0 },
            layer: LayerFuncEnum.PILLAR,
          },
        ]),
      )
    })
    await fill(person)
  },
  acts: {
    all: { ...moving, values: (dice) => ({ window: [p(-1e6, -1e6), p(1e6, 1e6)], by: dice.offset() }) },
    undo,
    redo,
    size: changeOf(SECTION, (dice) => [
      { key: 'width', value: dice.pick(sizes) },
      { key: 'height', value: dice.pick(sizes) },
    ]),
    fill: act(10, () => ({}), fill),
  },
  see: (person) => ({ tables: framesOf(person).flatMap((frame) => listedIn(person, frame)) }),
  checks: [filled],
}
