/*
 * Checks the sample drawings of a started test server through headless clients. One client per
 * matching drawing is opened before the tests and shared by them, so a test has to leave its
 * drawing as it found it: the first group takes back its move, the last test restores the
 * attributes it sets.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Feature } from '#common/feature.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { type HeadlessClient, openHeadless } from '#testing/headlessClient.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'

const features = Object.values(
  import.meta.glob<{ default: Feature }>(
    ['/src/database/**/feature.ts', '/src/plugins/**/{objects,settings,shared}/**/feature.ts'],
    { eager: true },
  ),
).map((module) => module.default)

let server: TestServer
/**
 * Keyed by drawing name; a name that the pattern in `beforeAll` doesn't match has no client here.
 */
const clients = new Map<string, HeadlessClient>()
beforeAll(async () => {
  server = await startTestServer()
  const { body: drawings } = await server.ask(drawingEndpoints.drawings)
  for (const { id: drawingId, name } of drawings)
    if (/water supply|ventilation|structure/.test(name))
      clients.set(name, await openHeadless({ url: server.url, token: server.token, drawingId, features }))
})
afterAll(async () => {
  for (const client of clients.values()) client.close()
  // Without a server, because its start failed, there is nothing to close.
  await server?.close()
})

/** What lies where, and what names what. */
const contentOf = (drawing: DbDrawing) =>
  Object.fromEntries(
    drawing.entities().map(({ selId, typeName, attrs }) => {
      const { position, rotate, dataArray, customedProps } = attrs
      // Hides tiny drift from moving there and back: 1.00004 and 1 both become 1.
      const rounded = (_key: string, value: unknown) =>
        typeof value === 'number' ? Math.round(value * 1000) / 1000 + 0 : value
      // The trip through JSON drops undefined attributes and makes a copy, so later changes to the
      // entity can't reach an earlier snapshot.
      return [
        `${typeName} ${selId}`,
        JSON.parse(JSON.stringify({ position, rotate, dataArray, customedProps }, rounded)),
      ]
    }),
  )

test.each(['Sample water supply', 'Sample structure', 'Sample ventilation'])(
  '%s holds together as if it had just been drawn: a step over all of it changes nothing',
  async (name) => {
    const { drawing, transaction, undo } = clients.get(name) as HeadlessClient
    const before = contentOf(drawing)
    const touched = transaction()
    // The test alters nothing itself, so a difference can only come from the update or the commit.
    for (const entity of drawing.entities()) touched.updateEntity(entity)
    await touched.commit('touch')
    expect(contentOf(drawing)).toEqual(before)

    const moved = transaction()
    for (const entity of drawing.entities()) {
      entity.translate?.({ x: 50_000, y: 0 })
      moved.updateEntity(entity)
    }
    await moved.commit('move')
    // Takes back the move only; the earlier touch stays, and has just been shown to change
    // nothing.
    await undo()
    expect(contentOf(drawing)).toEqual(before)
  },
)

test('a number that an object refuses lies beyond the limits that its field tells', () => {
  const kinds = new Set(['number', 'int-number', 'linear-unit'])
  /** At one of all places a line would have no length, and at one of all scales a block no size. */
  const isFree = (name: string) => !/\.[xy]$|^s[xy]$/.test(name)
  const seen = new Set<string>()
  const silent: string[] = []
  for (const entity of [...clients.values()].flatMap(({ drawing }) => drawing.entities()))
    for (const { name, kind, disabled, min = -Infinity, max = Infinity } of entity
      .getProperty()
      .flatMap((g) => g.items)) {
      const row = `${entity.typeName} ${name}`
      const { attrs } = entity
      const before = entity.getPropertyByKey(name)
      if (disabled || !kinds.has(kind) || typeof before !== 'number' || !isFree(name) || seen.has(row)) continue
      // Marked after the filter, so a later entity of the type can still stand in for one whose
      // field is disabled.
      seen.add(row)
      for (const value of [-5, 0, 1e7]) {
        // The present value is skipped because setting it would look like a refusal. With a
        // minimum of 0, -5 is skipped too.
        if (value === before || value < min || value > max) continue
        entity.setProperty(name, value)
        if (entity.getPropertyByKey(name) === before) silent.push(`${row} ${value}`)
        entity.replaceAttrs(attrs)
      }
    }
  // Keeps the test from passing because hardly any field got through the filter.
  expect(seen.size).toBeGreaterThan(100)
  expect(silent).toEqual([])
})
