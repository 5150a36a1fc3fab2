/*
 * Tests the library through the endpoints of a running server, and apart from that draws each
 * symbol of the program without one. The server is started once and shared by the tests that ask
 * it, so what one test adds must not upset another: accounts have names of their own, and lists
 * that others could add to are searched for an entry. Requests with a token act for that account,
 * those without one for nobody in particular, and several tests compare the two.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Feature } from '#common/feature.ts'
import { frameEndpoints } from '#common/protocol/frames.ts'
import { libraryEndpoints, type NewFolder, type NewSymbol } from '#common/protocol/library.ts'
import { symbolEndpoints } from '#common/protocol/symbols.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbSymbol } from '#database/entities/symbol/symbol.ts'
import { testDrawing } from '#testing/drawing.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'
import { allSymbolSets } from '../gathered.ts'
import { SystemLibrary } from './systemLibrary.ts'

/**
 * Vite replaces import.meta.glob by the modules that match, and eager loads them at once, so this
 * is a ready array before the first test runs. A new feature.ts below the database folder is taken
 * up by itself, provided its default export is the Feature.
 */
const features = Object.values(
  import.meta.glob<{ default: Feature }>('/src/database/**/feature.ts', { eager: true }),
).map((module) => module.default)

let server: TestServer
beforeAll(async () => {
  // Awaited, so that no test asks before the server is there; vitest holds the tests back until
  // the hook has finished.
  server = await startTestServer()
})
afterAll(() => server.close())

test('a page comes from the folders of a library to their symbols, and finds these by their identifiers', async () => {
  const library = 'primitiveFolder'
  const roots = await server.ask(libraryEndpoints.libraryFolders, { path: { library }, query: { isStd: true } })
  const doors = roots.body?.find(({ name }) => name === '二维门库')
  expect(doors?.hasSubFolders).toBe(true)
  const inside = await server.ask(libraryEndpoints.foldersInFolder, { path: { library, folder: doors?.id ?? '' } })
  // Takes the first folder, so the test depends on the order of the list. With an empty answer the
  // destructuring itself throws, before the name is compared.
  const [{ id: folder, name }] = inside.body ?? []
  expect(name).toBe('平开门')
  const { body: symbols } = await server.ask(libraryEndpoints.symbolsInFolder, {
    path: { library, folder, items: 'primitives' },
  })
  const [door] = symbols ?? []
  expect(door).toMatchObject({ description: '单扇平开门', isShow: true, parent: folder })
  // The same symbol, now asked for without its folder, has to bring the same nested entities.
  const byId = await server.ask(symbolEndpoints.symbols, { body: { ids: [door.id] } })
  expect(byId.body).toMatchObject([{ id: door.id, nestedEntities: door.nestedEntities }])
  const others = await server.ask(libraryEndpoints.libraryFolders, { path: { library }, query: { isStd: false } })
  expect(others.body).toEqual([])
})

test('accounts keep folders, symbols and favourites of their own', async () => {
  const anna = await server.addUser('anna')
  const newFolder = (body: object, token?: string) =>
    server.ask(libraryEndpoints.addToLibrary, { path: { place: 'primitiveFolder' }, body: body as NewFolder, token })
  const newSymbol = (body: object, token?: string) =>
    server.ask(libraryEndpoints.addToLibrary, { path: { place: 'primitive' }, body: body as NewSymbol, token })
  // The userId sent here does not decide who owns the folder: it is listed for anna below, whose
  // token came with the request.
  const own = { major: 'arch', name: 'Mine', userId: 'somebody else' }
  const { body: folder } = await newFolder(own, anna.token)
  const lamp = { parent: folder.id, name: 'Lamp', nestedEntities: [{ typeName: 'circle', radius: 5 }] }
  const { body: symbol } = await newSymbol(lamp, anna.token)
  // The statuses below follow this order. A name already taken in its place gives 409, for the
  // folder and for the symbol. Then come 403 for two additions to anna's folder without her token,
  // for a folder of hers that has no major, and for a standard folder, and 422 for a blank name.
  // The requests run at the same time, but Promise.all keeps the order of the array, whichever
  // answer comes first.
  const refused = [
    newFolder(own, anna.token),
    newSymbol(lamp, anna.token),
    newSymbol({ ...lamp, name: 'Of another' }),
    newFolder({ ...own, name: 'Inside', parent: folder.id }),
    newFolder({ name: 'For all' }, anna.token),
    newFolder({ name: 'Standard', isStandard: true }),
    newFolder({ ...own, name: ' ' }, anna.token),
  ]
  expect((await Promise.all(refused)).map(({ status }) => status)).toEqual([409, 409, 403, 403, 403, 403, 422])

  // Gives what one asker sees: the names of the root folders, then the descriptions of the symbols
  // in anna's folder. A symbol sent with a name comes back with it as description. Without a token
  // both lists are empty, and the userId in the query opens nothing.
  const seen = async (token?: string) => {
    const path = { library: 'primitiveFolder', folder: folder.id, items: 'primitives' }
    const roots = await server.ask(libraryEndpoints.libraryFolders, {
      path,
      query: { isStd: false, userId: 'x' },
      token,
    })
    const symbols = await server.ask(libraryEndpoints.symbolsInFolder, { path, token })
    return [roots.body?.map(({ name }) => name), symbols.body?.map(({ description }) => description)]
  }
  expect(await seen(anna.token)).toEqual([['Mine'], ['Lamp']])
  expect(await seen()).toEqual([[], []])

  const favorite = { type: 'doors', componentId: symbol.id }
  const liked = async (token?: string) =>
    (await server.ask(libraryEndpoints.favorites, { query: { type: 'doors' }, token })).body?.map(({ id }) => id)
  // Added twice but listed once, so a repeated favourite makes no second entry and a single
  // deletion is enough.
  for (const _ of [1, 2]) await server.ask(libraryEndpoints.addFavorite, { body: favorite, token: anna.token })
  expect([await liked(anna.token), await liked()]).toEqual([[symbol.id], []])
  await server.ask(libraryEndpoints.deleteFavorite, { body: favorite, token: anna.token })
  expect(await liked(anna.token)).toEqual([])
})

test('every symbol of the program can be drawn', () => {
  const drawing = testDrawing(features)
  const { symbols } = new SystemLibrary(allSymbolSets)
  for (const [id, record] of symbols) {
    // The drawing gets a copy, so that nothing done to the symbol there can reach the record in
    // the library.
    const symbol = drawing.addSymbol(id, structuredClone(record)) as DbSymbol
    const parts = symbol.entities()
    // Each nested entity must come out as one part; one that is dropped shows as a wrong count.
    // The description is the message of a failure and tells which symbol it was.
    expect(parts.length, String(record.description)).toBe((record.nestedEntities as unknown[]).length)
    expect(parts.flatMap((part) => part.validAttrs())).toEqual([])
  }
  // The leaf of a door swings about its hinge.
  const door = [...symbols.values()].find(({ description }) => description === '单扇平开门')
  // The centre must share its x with the end of the arc and its y with the start, so the leaf
  // makes a quarter turn about that corner. closeTo leaves room for rounding.
  const swing = (drawing.getSymbol(door?.id) as DbSymbol).entities().find(({ typeName }) => typeName === 'arc')
  const { start, end } = swing?.attrs ?? {}
  expect((swing as DbEntity & { center(): object }).center()).toEqual({
    x: expect.closeTo(end.x),
    y: expect.closeTo(start.y),
  })
})

test('doors, windows and symbols of a kind are found wherever they are kept', async () => {
  const [doors, windows, lifts, nozzles] = await Promise.all([
    server.ask(libraryEndpoints.doors, {}),
    server.ask(libraryEndpoints.windows, {}),
    server.ask(libraryEndpoints.symbolIds, { query: { symbolType: 'ElevatorDoor' } }),
    server.ask(libraryEndpoints.symbolIds, { query: { symbolType: 'Nozzle' } }),
  ])
  expect(doors.body).toContainEqual(expect.objectContaining({ description: '卷帘门', type: 'door' }))
  expect(windows.body).toContainEqual(expect.objectContaining({ description: '四线表示', type: 'window' }))
  // Lifts are asked for before nozzles, and toEqual compares the order as well. The list below is
  // complete: another symbol of either type has to be added to it, whereas doors and windows above
  // may grow freely.
  const { body } = await server.ask(symbolEndpoints.symbols, { body: { ids: [...lifts.body, ...nozzles.body] } })
  expect(body.map(({ description }) => description)).toEqual([
    '中分双扇电梯门',
    '旁开双扇电梯门',
    '闭式喷淋头',
    '喷淋头（侧喷）',
    '喷淋头（侧墙）',
  ])
})

test('title blocks are listed whichever folder they lie in: those of the program, and one’s own', async () => {
  const { token } = await server.addUser('framer')
  const add = (place: string, body: object) =>
    server.ask(libraryEndpoints.addToLibrary, { path: { place }, body: body as NewFolder, token })
  const { body: folder } = await add('primitiveFolder', { major: 'frame', name: 'Own', userId: 'me' })
  // Nothing in the symbol itself says that it is a title block; what ties it to them is its
  // parent, a folder whose major is 'frame'.
  const { body: own } = await add('primitive', { parent: folder?.id, name: 'Office', nestedEntities: [] })
  // A page of 1000 is asked for, so that the expected title block is not left on a later page.
  const list = (is_standard: boolean, by?: string) =>
    server.ask(frameEndpoints.frames, { query: { is_standard, page_no: 1, page_size: 1000 }, token: by })
  const { items } = (await list(true)).body.result
  expect(items.map(({ description }) => description)).toContain('A4 横式')
  expect((await list(false, token)).body.result.items).toMatchObject([{ id: own?.id }])
  expect((await list(false)).body.result.items).toEqual([])
  const ask = (id: unknown, by?: string) =>
    server.ask(frameEndpoints.frame, { path: { id: String(id) }, token: by }).then(({ status }) => status)
  // Without the token one's own title block answers 404, as if it did not exist, and not 403 as a
  // refused addition does.
  expect([await ask(items[0].id), await ask(own?.id, token), await ask(own?.id)]).toEqual([200, 200, 404])
})
