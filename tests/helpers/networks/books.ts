/*
 * Makes a building of columns from a seed, draws it as calculation books show it, lets the program
 * read it and checks the table that comes out. buildingOf decides everything beforehand, so that
 * lacksOf can compare the table with the numbers that were written. tryColumns leads the way: it
 * draws the books, brings them in, has the table made, and then finds each column again by its
 * place and by the number beside it. A line drawn with the columns tells where their places have
 * gone.
 */
import { setNotifier } from '#common/program/notify.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { contentOf } from '#plugins/structure/commands/tables/fillColumnTable.ts'
import { LayerFuncEnum } from '#plugins/structure/names.ts'
import { type Drawn, queueDrawn, textRecord } from '#plugins/structure/shared/drawn.ts'
import type { TestServer } from '../server.ts'
import { Draughtsman } from './draughtsman.ts'
import { Dice } from './steps.ts'

/** Calculated columns at random, as books show them, and what their table has to give each of them. */

/** Square millimetres: along the sides B and H, in a corner, and of stirrups for each 100 of height. */
interface Needs {
  B: number
  H: number
  corner: number
  close: number
  wide: number
}
/**
 * Places and corners are kept as they are before the building is turned; only drawnBy and the
 * place function of tryColumns turn them.
 */
interface Column {
  at: Point
  /** Across and upwards, as its texts are read. */
  B: number
  H: number
  isRound: boolean
  letter: number
  /** By each book. */
  needs: Needs[]
  /** Somebody's note beside it. */
  stray?: number
}
type Layout = 'beside' | 'at the left' | 'around a beam' | 'above' | 'in one'

export interface Building {
  columns: Column[]
  layout: Layout
  /** From a column to its texts. */
  off: number
  /** Degrees by which all of it stands turned. */
  turned: number
  /** Degrees by which it is turned as it comes in. */
  rotate: number
  /** Drawn here, or brought in as one book or as two. */
  books: 0 | 1 | 2
  /** The later book is the base, and the earlier one is merged into it. */
  isLaterFirst: boolean
}

const p = (x: number, y: number): Point => ({ x, y })

/** Lower edges of the five lines, from the centre of a column. */
function linesOf({ H, letter }: Pick<Column, 'H' | 'letter'>, layout: Layout, off: number): number[] {
  // Three lines above the centre and two below, with a gap for the beam. Letters of 200 give 680,
  // 440, 200, -380 and -620.
  if (layout === 'around a beam') return [3.4, 2.2, 1, -1.9, -3.1].map((high) => high * letter)
  // Above a column the last line ends up just off its upper edge. With H 600, off 50 and letters
  // of 200 the top is 1600, and the lines stand at 1350, 1100, 850, 600 and 350, which is 300 +
  // 50.
  const top = layout === 'above' ? H / 2 + off + 5 * 1.25 * letter : H / 2
  return [1, 2, 3, 4, 5].map((line) => top - 1.25 * line * letter)
}

export function buildingOf(seed: number): Building {
  const dice = new Dice(seed)
  const layout = dice.pick<Layout>(['beside', 'at the left', 'around a beam', 'above', 'in one'])
  const off = dice.between(30, 120)
  // Either one height of letters for the whole building or a choice for each column.
  const letters = dice.chance(0.5) ? [dice.pick([80, 150, 200, 300, 450])] : [100, 200, 300]
  const books = dice.pick([0, 1, 2, 2] as const)
  const size = () => 50 * dice.between(6, 18)
  const needs = (): Needs => {
    const corner = dice.pick([201, 254, 314, 380, 491, 616])
    // What a side needs includes its two corner bars, just as lacksOf counts them, so it is more
    // than twice the corner.
    const side = () => 2 * corner + dice.between(100, 1800)
    const close = dice.between(60, 300)
    return { B: side(), H: side(), corner, close, wide: dice.between(30, close) }
  }
  // Each value changes on its own, so one book may ask for more along B and the other for more
  // along H. That is why lacksOf takes the greatest of each.
  const later = (first: Needs): Needs =>
    Object.fromEntries(
      Object.entries(first).map(([key, value]) => [key, Math.round(value * dice.pick([1, 1, 0.8, 1.25]))]),
    ) as unknown as Needs

  const columns: Column[] = []
  let y = 0
  for (let row = dice.between(1, 3); row > 0; row--) {
    let x = 0
    const count = dice.between(2, 5)
    const stand = Array.from({ length: count }, (): Column => {
      const isRound = dice.chance(0.1)
      const [B, H] = [size(), size()]
      const first = needs()
      // The place is filled in below, once the height of the whole row is known.
      const column = {
        ...{ at: p(0, 0), B, H: isRound ? B : H, isRound, letter: dice.pick(letters) },
        needs: [first, ...(books === 2 ? [later(first)] : [])],
      }
      return dice.chance(0.1) ? { ...column, stray: dice.pick([120, 700]) } : column
    })
    // How far a column and its lines reach from the centre line, upwards or downwards. With texts
    // above, the lowest line is above the centre and its value negative, so another one decides.
    const reach = stand.flatMap((column) => {
      const lines = linesOf(column, layout, off)
      return [lines[0] + column.letter, -lines[4], column.H / 2]
    })
    // Texts may run over the next columns, and not into those above or below.
    y += Math.max(...reach)
    for (const column of stand) {
      column.at = p(x + column.B / 2, y)
      // Leaves room for the distance to the texts on both sides, and some more. With B 400, off 50
      // and a throw of 10 the next column begins 400 + 100 + 500 = 1000 farther on.
      x += column.B + 2 * off + 50 * dice.between(1, 50)
    }
    y += Math.max(...reach) + 500
    columns.push(...stand)
  }
  return {
    ...{ columns, layout, off, books },
    turned: dice.pick([0, 0, 30, 60, 90, 135, 270]),
    rotate: books ? dice.pick([0, 0, 90, 60]) : 0,
    isLaterFirst: dice.chance(0.5),
  }
}

const turn = ({ x, y }: Point, degrees: number): Point => {
  const [cos, sin] = [Math.cos((degrees * Math.PI) / 180), Math.sin((degrees * Math.PI) / 180)]
  return p(x * cos - y * sin, x * sin + y * cos)
}
/**
 * Anticlockwise from the lower left, before any turning. drawnBy takes the last one as the upper
 * left corner, so the order matters.
 */
const cornersOf = ({ at, B, H }: Column): Point[] =>
  [
    [-1, -1],
    [1, -1],
    [1, 1],
    [-1, 1],
  ].map(([right, up]) => p(at.x + (right * B) / 2, at.y + (up * H) / 2))

const TEXTS = { name: 'VCS_COLUMN_TEXT' }
const MARK = 777

/** What one book shows: sections, their texts, and a line from its origin by which it is found again. */
function drawnBy(person: Draughtsman, { columns, layout, off, turned }: Building, book: number): Drawn[] {
  const at = (point: Point) => turn(point, turned)
  // The mark turns with the columns. Its direction and its known length are what tryColumns needs
  // to find them again.
  const end = at(p(MARK, 0))
  return [
    { typeName: 'line', x1: 0, y1: 0, x2: end.x, y2: end.y, layer: { name: 'MARK' } },
    ...columns.flatMap((column) => {
      const { B, H, letter, isRound, needs, stray } = column
      const need = needs[book]
      const center = at(column.at)
      const corner = at(cornersOf(column)[3])
      const section = isRound
        ? { typeName: 'circle', cx: center.x, cy: center.y, radius: B / 2 }
        : { typeName: 'pillar', position: center, horizontalSpace: B, verticalSpace: H, rotate: turned }
      // A building drawn from two books shows plain rectangles in both, while a single one has
      // pillars. The rectangle takes its angle in radians, the pillar in degrees.
      const outline =
        book || needs.length > 1
          ? { typeName: 'rect', x: corner.x, y: corner.y, width: B, height: H, angle: (turned * Math.PI) / 180 }
          : section
      // Five texts, as many as linesOf has places, in the same order from the top. Needs of 1500,
      // 900, 380, 120 and 60 give G120-60, 1500-900 and 380.
      const said = ['(0.45)', `G${need.close}-${need.wide}`, `${need.B}-${need.H}`, 'SC50', String(need.corner)]
      const lines = linesOf(column, layout, off)
      const isAtLeft = layout === 'at the left'
      // Texts at the left end at this place instead of beginning there, so that long ones don't
      // run into the column.
      const left = isAtLeft ? -B / 2 - off : layout === 'above' ? -B / 2 : B / 2 + off
      const text = (content: string, x: number, y: number) =>
        textRecord(person.drawing, content, {
          ...{ position: at(p(column.at.x + x, column.at.y + y)), fontSize: letter, rotate: turned, layer: TEXTS },
          alignment: isAtLeft ? 'end' : 'start',
        })
      return [
        { ...(isRound ? section : outline), layer: LayerFuncEnum.PILLAR },
        ...(layout === 'in one'
          ? [{ ...text(said.join('\n'), left, H / 2), verticalMode: 3 }]
          : said.map((content, i) => text(content, left, lines[i]))),
        ...(stray ? [text(String(stray), B / 4, -H / 2 - off - letter)] : []),
      ]
    }),
  ]
}

async function draw(person: Draughtsman, building: Building, book: number): Promise<void> {
  await person.change([], (transaction) => void queueDrawn(transaction, drawnBy(person, building, book)))
}

/** Brings the books in as the dialog would, those that aren't ticked merged into the first. */
async function bringIn(person: Draughtsman, ids: readonly string[], rotate: number): Promise<void> {
  // Only the first is ticked, so the order of the identifiers decides which book is the base.
  const drawings = ids.map((drawingId, i) => ({
    ...{ checked: i === 0, drawingName: `Book ${i}.dwg`, drawingId, titleSelected: false, showColor: '' },
  }))
  const { hear } = await person.open('calculationFileImport', { subType: 'merge' })
  hear('change', {
    ...{ drawings, currentFolder: { label: 'Tower', value: '1:a' }, scale: 1, rotate, sortOrder: '2' },
    ...{ outsideOffestDis: 50, outsideDis: 'default', ignoreBeam: false, ignoreColumn: false, ignoreWallHole: false },
    ...{ mergerAddColor: '1', mergerSubColor: '3', settingColorVal: '6' },
  })
  // The click puts the drawing down. The command goes on working after it, so leaving has to wait
  // until none is active.
  person.editor.click(20_000, 30_000)
  while (person.editor.activeCmd) await new Promise((resolve) => setTimeout(resolve, 5))
  await person.leave()
}

/** Reads all columns as one floor, and puts their table below them. */
async function list(person: Draughtsman): Promise<void> {
  const { editor, drawing } = person
  Object.assign(editor, {
    dialogs: {
      showDialog(_key: string, inputs: object, hear: (event: string, answer: object) => void) {
        // Agrees to the dialog with the very values it was opened with. The answer comes a moment
        // later, after showDialog has returned, as it would from a person.
        queueMicrotask(() => hear('change', { type: 'draw', data: inputs }))
      },
      closeDialog: () => undefined,
    },
  })
  drawing.selectSet.reset()
  await editor.triggerCmd('fullFloorColumn')
  // The mark stays out of the selection, so the command reads just the columns and their texts.
  drawing.selectSet.addEntities(person.entities().filter(({ layer }) => layer?.name !== 'MARK'))
  editor.key('Enter')
  editor.click(0, 0)
  await new Promise((resolve) => setTimeout(resolve, 5))
  // Far below the plan, because listedIn takes whatever lies wholly under -150,000 for the table.
  editor.click(0, -200_000)
  Object.assign(editor, { dialogs: undefined })
  await person.leave()
}

// ----- what the table gives -----

const steel = (diameter: number) => (Math.PI / 4) * diameter ** 2
/** Diameters are listed with rounded areas. */
const ROUNDED = 0.995

interface Listed {
  number: string
  /** Of the section that is drawn. */
  width: number
  height: number
  bars: string
  hoop: string
  /** Between the corners: above the section, and at its left. */
  above?: string
  atSide?: string
}

const plain = (text: DbEntity) => contentOf(text)
/**
 * A count, one sign and a diameter: 4C20+6C16 gives [4, 20] and [6, 16]. A missing text gives an
 * empty list.
 */
const barsIn = (text = ''): [count: number, diameter: number][] =>
  [...text.matchAll(/(\d+)\D(\d+)/g)].map(([, count, diameter]) => [Number(count), Number(diameter)])

function listedIn(person: Draughtsman): Listed[] {
  const below = person.entities().filter((entity) => entity.bbox().maxY < -150_000)
  const onLayer = (name: string) => below.filter(({ layer }) => layer?.name === name)
  const cells = onLayer('TAB_TEXT').map((text) => ({ text: plain(text), ...(text.attrs.position as Point) }))
  // Sorted from left to right without the first frame; each of the others stands for one entry of
  // the table.
  const frames = onLayer('TAB')
    .map((frame) => frame.bbox())
    .sort((a, b) => a.minX - b.minX)
    .slice(1)
  const sections = below.filter(({ typeName, layer }) => typeName === 'polylinePlus' && layer?.name === 'COLUMN')
  const bars = onLayer('WPJCOL')
  return frames.map(({ minX, maxX }) => {
    const isIn = (x: number) => x > minX && x < maxX
    // Texts of a frame from the top down: the number, one that is passed over, the bars and the
    // stirrups. Another row in the table would shift them.
    const [number = '', , steelText = '', hoop = ''] = cells
      .filter(({ x }) => isIn(x))
      .sort((a, b) => b.y - a.y)
      .map(({ text }) => text)
    const section = sections.map((one) => one.bbox()).find((box) => isIn(box.minX))
    const own = bars.filter(({ attrs }) => isIn(attrs.position.x) && attrs.color !== '6')
    // Told apart by how they are turned: level text belongs to side B, upright text to side H.
    const beside = (degrees: number) => own.find(({ attrs }) => attrs.rotate === degrees)
    const [above, atSide] = [beside(0), beside(90)].map((text) => text && plain(text))
    // If no section is found the size is 0 by 0, which lacksOf reports for a column that isn't
    // round.
    return {
      ...{ number, bars: steelText, hoop, above, atSide },
      width: Math.round(section ? section.maxX - section.minX : 0),
      height: Math.round(section ? section.maxY - section.minY : 0),
    }
  })
}

/** What is too weak for the greatest of all that was said of a column. */
function lacksOf({ needs, B, H, isRound }: Column, listed: Listed): string[] {
  // There may be no bar that is thick enough, which is said.
  if (listed.bars === '—' || listed.hoop === '—') return []
  // The greatest of the books, a little reduced. A bar of 25 has 490.87, which would fail a need
  // of 491, but passes 491 × 0.995 = 488.5.
  const most = (key: keyof Needs) => Math.max(...needs.map((need) => need[key])) * ROUNDED
  const lacks: string[] = []
  const test = (what: string, has: number, needed: number) => {
    if (has < needed) lacks.push(`${what} has ${Math.round(has)} for ${Math.round(needed)}`)
  }
  const all = barsIn(listed.bars)
  let legs = 2
  if (isRound) {
    const [[count, diameter]] = all
    test('a bar', steel(diameter), most('corner'))
    // All four sides together count each corner bar twice, so four are taken off: 1000 and 800
    // with corners of 200 need 2 × 1800 - 800 = 2800. This is worked out for each book before the
    // greatest is taken, since the parts of one sum belong together.
    test(
      'the round',
      count * steel(diameter),
      Math.max(...needs.map((need) => 2 * (need.B + need.H) - 4 * need.corner)) * ROUNDED,
    )
  } else {
    if (listed.width !== B || listed.height !== H) lacks.push(`is drawn as ${listed.width} × ${listed.height}`)
    const corner = steel(all[0][1])
    // A side without a text has no bars between its corners, and the two corner bars have to be
    // enough for it.
    const [[alongB, thickB], [alongH, thickH]] = [listed.above, listed.atSide].map((text) => barsIn(text)[0] ?? [0, 0])
    test('a corner', corner, most('corner'))
    test('side B', 2 * corner + alongB * steel(thickB), most('B'))
    test('side H', 2 * corner + alongH * steel(thickH), most('H'))
    // Two legs from the outer stirrup, and one more for each bar that both sides have between the
    // corners: 3 and 2 bars make 4 legs. Round columns keep 2.
    legs += Math.min(alongB, alongH)
  }
  // Reads diameter, close and wide spacing from a text such as 8@100/200. With 4 legs that gives
  // about 201 for each 100 where they are close and 101 where they are wide.
  const [, diameter, close, wide] = /(\d+)@(\d+)\/(\d+)/.exec(listed.hoop) ?? []
  for (const [what, spacing, needed] of [
    ['close stirrups', close, most('close')],
    ['wide stirrups', wide, most('wide')],
  ] as const)
    test(what, (legs * steel(Number(diameter)) * 100) / Number(spacing), needed)
  return lacks
}

/** The number that stands at a corner of a column in the plan. */
function numberAt(person: Draughtsman, column: Column, place: (point: Point) => Point): string | undefined {
  // Leaders are open lines of two points; closed ones and those with more points are passed over.
  const leaders = person.entities('polylinePlus').flatMap((entity) => {
    const items = (entity.attrs.dataArray ?? []) as { startPoint: Point }[]
    return items.length === 2 && !entity.attrs.closed ? items[0].startPoint : []
  })
  const corners = column.isRound ? [column.at] : cornersOf(column)
  // A leader may begin anywhere in a round column, so the whole radius counts from its centre. In
  // others it has to begin at a corner, within 2.
  const reach = column.isRound ? column.B / 2 + 2 : 2
  const start = leaders.find((one) =>
    corners.map(place).some((corner) => Math.hypot(one.x - corner.x, one.y - corner.y) < reach),
  )
  if (!start) return undefined
  const number = person
    .entities()
    .find(
      ({ isText, attrs }) =>
        isText && Math.hypot(attrs.position.x - start.x - 435, attrs.position.y - start.y - 450) < 2,
    )
  return number && plain(number)
}

export interface Tried {
  /** Columns that are weaker in the table than their texts ask. */
  weak: string[]
  /** Those for which the program says that it doesn't know. */
  unread: string[]
}

/** Lets the program make the table of a building. */
export async function tryColumns(server: TestServer, building: Building): Promise<Tried> {
  const people: Draughtsman[] = []
  let unread: string[] = []
  // Hears what the program tells, since the numbers of columns that it couldn't read come only in
  // that message. What was there before is put back at the end, even after a failure.
  const restore = setNotifier({
    tell(id, values) {
      if (id === 'structure.table.noValues') unread = String(values?.numbers).split(', ')
    },
    ask: async () => undefined,
  })
  const open = async () => {
    const { id } = await server.newDrawing()
    const person = await Draughtsman.open(server, id)
    // Noted at once, so that it is closed at the end whatever happens next.
    people.push(person)
    // Nobody serves the fonts for which a book asks when it comes in.
    Object.assign(person.drawing.fontStore ?? {}, { addFontFamily: async () => false })
    return { person, id }
  }
  try {
    const ids: string[] = []
    for (let book = 0; book < building.books; book++) {
      const { person, id } = await open()
      await draw(person, building, book)
      ids.push(id)
    }
    const { person } = await open()
    // Books are brought into a drawing of their own, opened last; a building without books is
    // drawn straight into it.
    if (building.books) await bringIn(person, building.isLaterFirst ? ids.toReversed() : ids, building.rotate)
    else await draw(person, building, 0)
    const mark = person.entities('line').find(({ layer }) => layer?.name === 'MARK')
    if (!mark) return { weak: ['Nothing was drawn'], unread: [] }
    const { x1, y1, x2, y2 } = mark.attrs as Record<string, number>
    // Takes a place in the building to where it is now, with turning and moving in one. If the
    // mark runs from 20,000,30,000 straight up to 20,000,30,777, the point 100,0 goes to
    // 20,000,30,100 and the point 0,100 to 19,900,30,000.
    const place = ({ x, y }: Point) =>
      p(x1 + (x * (x2 - x1) - y * (y2 - y1)) / MARK, y1 + (x * (y2 - y1) + y * (x2 - x1)) / MARK)
    await list(person)
    const table = listedIn(person)
    const found: Tried = { weak: [], unread: [] }
    for (const column of building.columns) {
      const number = numberAt(person, column, place)
      const name = `${number ?? 'A column'} of ${column.B} × ${column.H}`
      // A column without a number matches nothing and is told as missing. One that the program
      // admits it couldn't read isn't tested for strength.
      const listed = table.find((one) => one.number === number)
      if (!listed) found.weak.push(`${name} isn’t in the table`)
      else if (unread.includes(listed.number)) found.unread.push(`${name} wasn’t read`)
      else found.weak.push(...lacksOf(column, listed).map((lack) => `${name}: ${lack} (${listed.bars} ${listed.hoop})`))
    }
    return found
  } finally {
    restore()
    for (const person of people) person.close()
  }
}

/**
 * The choices for the whole building come first, then a line for each column. Its needs stand in
 * the order B, H, corner, close and wide, once for each book.
 */
export const tellBuilding = ({ columns, ...rest }: Building): string =>
  [
    JSON.stringify(rest),
    ...columns.map(
      ({ at, B, H, letter, needs, stray }) =>
        `  ${B} × ${H} at ${at.x},${at.y}, letters ${letter}: ${needs.map((need) => Object.values(need).join(' ')).join(' and ')}${stray ? `, and a note ${stray}` : ''}`,
    ),
  ].join('\n')
