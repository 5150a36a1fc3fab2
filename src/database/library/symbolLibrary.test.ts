/*
 * Runs the symbol library against a test server that starts once for the whole file. The service
 * in `apiServiceShape` is shared state: it is exchanged before the first test and put back after
 * the last, while `drawing` is made anew for each test. The tests follow the way of a panel, from
 * root folders through sub folders to cards and their pictures. Others cover symbols that nest
 * each other, two folder levels merged into one, doors pressed flat, and answers without a
 * connection.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { StoredRecord } from '#common/protocol/records.ts'
import { symbolEndpoints } from '#common/protocol/symbols.ts'
import { ApiService, apiServiceShape, RestfulApiService } from '#database/api/apiService.ts'
import core from '#database/core/feature.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import device from '#database/entities/device/feature.ts'
import line from '#database/entities/line/feature.ts'
import rect from '#database/entities/rect/feature.ts'
import symbol from '#database/entities/symbol/feature.ts'
import { testDrawing } from '#testing/drawing.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'
import {
  addFavorites,
  deepFindNodeByName,
  findFolderById,
  findSymbolByName,
  type FolderNode,
  getAllSubFolder,
  getDoorWindows,
  getFavorites,
  getFolderChildrenAndPrimitives,
  getPrimitiveWithPreview,
  getRootFolder,
  getSubFolder,
  isNeedCompressSymbol,
  loadSymbols,
  nullItem,
  SymbolSourceType,
} from './symbolLibrary.ts'

let server: TestServer
let drawing: DbDrawing
const before = apiServiceShape.service

beforeAll(async () => {
  server = await startTestServer()
  // The server has to run by now, since its address goes into the service.
  apiServiceShape.service = new RestfulApiService({ gateway: server.url, token: () => server.token })
})
afterAll(async () => {
  apiServiceShape.service = before
  await server.close()
})
beforeEach(() => {
  drawing = testDrawing([core, line, arc, rect, block, device, symbol])
})

test('folders open one after another, and their symbols come into the drawing once', async () => {
  const roots = await getRootFolder(SymbolSourceType.system, 'arch')
  const doors = deepFindNodeByName(roots, '二维门库') as FolderNode
  expect(doors).toMatchObject({ hasRequested: false, children: [nullItem] })
  await getSubFolder(doors, 'arch')
  const [swinging] = doors.children
  const add = vi.spyOn(drawing, 'addSymbol')
  // The second round asks for the same folder again and builds new cards, but `addSymbol` has run
  // just once per card, as the drawing already has the symbols.
  for (const _ of [1, 2]) await getFolderChildrenAndPrimitives(swinging, 'arch', drawing)
  const [card] = swinging.primitives
  expect(card).toMatchObject({ description: '单扇平开门', parent: swinging.id })
  expect(add).toHaveBeenCalledTimes(swinging.primitives.length)
  // Nobody shows this drawing.
  expect([card.preview, drawing.getSymbol(card.id)?.typeName]).toEqual(['', 'symbol'])

  // Stands in for the renderer and writes the width and the number of models as the picture, so
  // '300 1' means 300 wide with one temporary device in it.
  const asked = vi.spyOn(drawing.events.modelsToImage, 'dispatch').mockImplementation((request) => {
    request.resImage = `${request.imageWidth} ${request.models.length}`
  })
  // These are new cards. The earlier `card` has already kept its empty picture and would not draw
  // again.
  const [large] = await getPrimitiveWithPreview(swinging.id, 'arch', drawing, undefined, undefined, 300, 200)
  // The getter is read twice but the picture is asked for once, because the card keeps it after
  // the first look.
  expect([large.preview, large.preview]).toEqual(['300 1', '300 1'])
  expect(asked).toHaveBeenCalledTimes(1)

  expect(await findSymbolByName(drawing, '单扇平开门')).toBe(card.id)
  expect(await findSymbolByName(drawing, 'nothing')).toBeUndefined()

  expect((await getDoorWindows(drawing, undefined, 'arch', 'window'))?.children).toHaveLength(1)
  // No root folder of this major bears the label for windows, so there is nothing to open.
  expect(await getDoorWindows(drawing, undefined, 'hvac', 'window')).toBeUndefined()

  await addFavorites(SymbolSourceType.system, 'arch', 'mine', card.id)
  const favorites = await getFavorites(SymbolSourceType.system, 'arch', 'mine', drawing)
  expect(favorites.map(({ id }) => id)).toEqual([card.id])
})

test('symbols that show each other are both added, and the search ends', async () => {
  // `loadSymbols` drops whatever `isSymbolId` refuses, so made-up ids need the full form.
  const [a, b] = ['a', 'b'].map((digit) => `s:1:${digit.repeat(32)}`)
  const showing = (id: string, other: string): StoredRecord => ({
    id,
    nestedEntities: [
      { typeName: 'line', x1: 0, y1: 0, x2: 1, y2: 1 },
      { typeName: 'blockReference', symbolId: other },
    ],
  })
  await server.ask(symbolEndpoints.saveSymbols, { body: [showing(a, b), showing(b, a)] })
  // Only the first is asked for. The second comes in through the block reference, and its
  // reference back to the first must not start another round.
  await loadSymbols(drawing, [a])
  expect([a, b].map((id) => drawing.getSymbol(id)?.id)).toEqual([a, b])
})

test('folders of the second level take the place of those above them; a failed request can be repeated', async () => {
  const folder = (id: string, hasSubFolders = false) => ({ id, name: id, hasSubFolders, lastModified: '' })
  // F2 gives way to G1 and G2. G2 has folders too, but a third level is not opened.
  const inside: Record<string, ReturnType<typeof folder>[]> = {
    root: [folder('F1'), folder('F2', true), folder('F3')],
    F2: [folder('G1'), folder('G2', true)],
  }
  vi.spyOn(ApiService.instance, 'getPrimitiveFoldersInFolder')
    .mockRejectedValueOnce(new Error('offline'))
    .mockImplementation(async (id) => inside[id])
  const root: FolderNode = { id: 'root', label: '', hasRequested: false, children: [nullItem], primitives: [] }
  await expect(getAllSubFolder(root, 'arch')).rejects.toThrow('offline')
  // The children are assigned only after loading succeeds, so the placeholder survives the failure
  // and the folder can be asked for again.
  expect(root).toMatchObject({ hasRequested: false, children: [nullItem] })
  await getAllSubFolder(root, 'arch')
  expect(root.children.map(({ id, children }) => [id, children.length])).toEqual([
    ['F1', 0],
    ['G1', 0],
    ['G2', 1],
    ['F3', 0],
  ])
  // In the tree G2 has one child, here it has none: what is found is a separate object, not the
  // node itself.
  const copy = findFolderById([root], 'G2')
  expect(copy).toEqual({ id: 'G2', label: 'G2', children: [], primitives: [], hasRequested: false })
})

test.each([
  ['window', undefined, true],
  ['door', undefined, false],
  ['door', '双扇推拉门', true],
  ['door', '单扇平开门', false],
])('a %s described "%s" is pressed flat: %s', (type, description, expected) => {
  // '双扇推拉门' contains '推拉', so it counts as sliding. A door without a description matches no word,
  // and a window needs none.
  expect(isNeedCompressSymbol(type, description)).toBe(expected)
})

test('without a connection the library is what the account saw last, and the rest is missing', async () => {
  const [{ id }, other] = await getRootFolder(SymbolSourceType.system, 'arch')
  // Only the first folder is opened while the server answers; `other` serves below as the one that
  // was not.
  await getPrimitiveWithPreview(id, 'arch', drawing)
  apiServiceShape.service = new RestfulApiService({
    gateway: server.url,
    fetch: () => Promise.reject(new TypeError('Failed to fetch')),
  })
  try {
    expect((await getRootFolder(SymbolSourceType.system, 'arch'))[0].id).toBe(id)
    await expect(getPrimitiveWithPreview(id, 'arch', drawing)).resolves.toBeDefined()
    await expect(getPrimitiveWithPreview(other.id, 'arch', drawing)).rejects.toThrow()
  } finally {
    // Runs even if an expectation fails, so the service without a connection does not outlive the
    // test.
    apiServiceShape.service = new RestfulApiService({ gateway: server.url, token: () => server.token })
  }
})
