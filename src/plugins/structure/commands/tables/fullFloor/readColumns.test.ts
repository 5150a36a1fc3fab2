/*
 * Draws rectangular sections with calculation texts beside them and checks the section, bars and
 * dispute flag read back for each column. The table cases go through `read`, which builds a new
 * fake editor per call, commits the drawing and reads all its entities. The last test sends seeded
 * random buildings through the one server that the hooks start before the tests and close after
 * them.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import rect from '#database/entities/rect/feature.ts'
import text from '#database/entities/text/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { rotateVector } from '#geometry/base/vec.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { buildingOf, tellBuilding, tryColumns } from '#testing/networks/books.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import { LayerFuncEnum } from '../../../names.ts'
import settings from '../../../settings/feature.ts'
import { queueDrawn, textRecord } from '../../../shared/drawn.ts'
import { getColumnInfoBySelect } from './readColumns.ts'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.close())

type Section = [x: number, width: number, height: number]
type Said = [text: string, x: number, y: number]

/** Sections about a point of the level line, and texts 300 high, all of it turned by degrees. */
async function read(sections: Section[], texts: Said[], degrees = 0) {
  const { drawing, drawingView } = new FakeEditor([core, text, multiText, rect, settings])
  drawing.fontStore = tinyFonts()
  // The rect takes its angle in radians, the texts take theirs in degrees.
  const angle = (degrees * Math.PI) / 180
  const at = (x: number, y: number): Point => rotateVector({ x, y }, angle)
  const transaction = new BatchRequestTransaction(drawing, drawingView)
  // A section is placed by its upper left corner before turning: 500 by 500 at x 0 starts at
  // (-250, 250), so its centre stays on the level line.
  queueDrawn(transaction, [
    ...sections.map(([x, width, height]) => ({
      ...{ typeName: 'rect', ...at(x - width / 2, height / 2), width, height, angle },
      layer: LayerFuncEnum.PILLAR,
    })),
    ...texts.map(([said, x, y]) => textRecord(drawing, said, { position: at(x, y), rotate: degrees, fontSize: 300 })),
  ])
  await transaction.commit('test')
  const { columns } = getColumnInfoBySelect(drawing.entities(), { x: 0, y: 0 }, drawing, '0~3')
  // Width comes before height, so '400x600' means that B is 400. The flag is set only on disputed
  // columns, hence the fallback to false.
  return columns.map(({ sectionSize, barB, barH, filletBar, isDisputed }) => [
    Object.values(sectionSize ?? {}).join('x'),
    `${barB}-${barH} ${filletBar}`,
    isDisputed ?? false,
  ])
}

// Each part of a pair is compared by itself: 1500-1250 and 1200-1563 give 1500-1563, which neither
// text says alone. The lone 120 is less than 380, so the value stays 380, but the column still
// counts as disputed because the two differ. A section turned together with its texts keeps 400 as
// B at each angle.
test.each<[string, Section[], Said[], number, unknown[]]>([
  [
    'a text that runs over the next column belongs to the one at which it begins',
    [
      [0, 500, 500],
      [2400, 600, 600],
    ],
    [
      ...([
        ['1200-1250', 350, 0],
        ['380', 350, -400],
      ] satisfies Said[]),
      ...([
        ['2400-2450', 2800, 0],
        ['804', 2800, -400],
      ] satisfies Said[]),
    ],
    0,
    [
      ['500x500', '1200-1250 380', false],
      ['600x600', '2400-2450 804', false],
    ],
  ],
  [
    'of a merged book the greater value counts, also one that stands far below',
    [[0, 600, 600]],
    [
      ...([
        ['1500-1250', 400, 0],
        ['1200-1563', 400, 0],
      ] satisfies Said[]),
      ...([
        ['SC50', 400, -1000],
        ['380', 400, -1400],
        ['491', 400, -1400],
      ] satisfies Said[]),
    ],
    0,
    [['600x600', '1500-1563 491', true]],
  ],
  [
    'a note beside a column takes nothing from it',
    [[0, 600, 600]],
    [
      ['1200-1250', 400, 0],
      ['380', 400, -400],
      ['120', -100, -700],
    ],
    0,
    [['600x600', '1200-1250 380', true]],
  ],
  ...[0, 60, 90, 270].map((degrees): [string, Section[], Said[], number, unknown[]] => [
    `B is the side along the text at ${degrees} degrees`,
    [[0, 400, 600]],
    [
      ['700-1700', 300, 0],
      ['254', 300, -400],
    ],
    degrees,
    [['400x600', '700-1700 254', false]],
  ]),
])('%s', async (_what, sections, texts, degrees, expected) => {
  expect(await read(sections, texts, degrees)).toEqual(expected)
})

// `npm run soak -- columns --seed N --rounds 1` tells more of one that fails.
test('columns of random buildings and books get what their texts ask', async () => {
  for (let seed = 1; seed <= 8; seed++) {
    const building = buildingOf(seed)
    // The second argument is the message shown on failure, so it tells which building was misread.
    // Both lists have to be empty.
    expect(await tryColumns(server, building), tellBuilding(building)).toEqual({ weak: [], unread: [] })
  }
}, 120_000)
