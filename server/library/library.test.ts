import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Feature } from '#common/feature.ts'
import { libraryEndpoints } from '#common/protocol/library.ts'
import { symbolEndpoints } from '#common/protocol/symbols.ts'
import type { DbSymbol } from '#database/entities/symbol/symbol.ts'
import { testDrawing } from '#testing/drawing.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'
import { allSymbolSets } from '../gathered.ts'
import { SystemLibrary } from './systemLibrary.ts'

const features = Object.values(
  import.meta.glob<{ default: Feature }>('/src/database/**/feature.ts', { eager: true }),
).map((module) => module.default)

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.close())

test('a page comes from the folders of a library to their symbols, and finds these by their identifiers', async () => {
  const library = 'primitiveFolder'
  const roots = await server.ask(libraryEndpoints.libraryFolders, { path: { library }, query: { isStd: true } })
  const doors = roots.body?.find(({ name }) => name === '二维门库')
  expect(doors?.hasSubFolders).toBe(true)
  const inside = await server.ask(libraryEndpoints.foldersInFolder, { path: { library, folder: doors?.id ?? '' } })
  const [{ id: folder, name }] = inside.body ?? []
  expect(name).toBe('平开门')
  const { body: symbols } = await server.ask(libraryEndpoints.symbolsInFolder, {
    path: { library, folder, items: 'primitives' },
  })
  const [door] = symbols ?? []
  expect(door).toMatchObject({ description: '单扇平开门', isShow: true, parent: folder })
  const byId = await server.ask(symbolEndpoints.symbols, { body: { ids: [door.id] } })
  expect(byId.body).toMatchObject([{ id: door.id, nestedEntities: door.nestedEntities }])
  const others = await server.ask(libraryEndpoints.libraryFolders, { path: { library }, query: { isStd: false } })
  expect(others.body).toEqual([])
})

test('every symbol of the program can be drawn', () => {
  const drawing = testDrawing(features)
  const { symbols } = new SystemLibrary(allSymbolSets)
  for (const [id, record] of symbols) {
    const symbol = drawing.addSymbol(id, structuredClone(record)) as DbSymbol
    const parts = symbol.entities()
    expect(parts.length, String(record.description)).toBe((record.nestedEntities as unknown[]).length)
    expect(parts.flatMap((part) => part.validAttrs())).toEqual([])
  }
})
