/*
 * Runs the layer commands in a fake editor, as a user would: by typed text, clicks and an earlier
 * selection. Each test starts from a new drawing with layer "0" and three more, each of which
 * holds one line. The tests then compare the names of the marked layers. Where undo steps count,
 * they wait for `editor.settled()` before they look at the batches.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { buildId } from '#common/ids.ts'
import { ObjectNameEnum, TypeEnum } from '#common/objectTypes.ts'
import core from '#database/core/feature.ts'
import type { DbExternalReferenceManager } from '#database/core/references/externalReferences.ts'
import block from '#database/entities/block/feature.ts'
import xref from '#database/entities/externalReference/feature.ts'
import lineClass from '#database/entities/line/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import layer from './feature.ts'

let editor: FakeEditor

/** A line at each height, on the layer of that number. */
const lines = { 100: 'Walls', 200: 'Doors', 300: 'Axes' }

/**
 * Reads the editor when called, because each test has a new drawing.
 */
const idOf = (index: number) => buildId(TypeEnum.layer, editor.drawing.id as string, index)

beforeEach(async () => {
  // Commands that load on demand are fetched first, so that `run` can trigger them without
  // waiting.
  for (const entry of layer.commands ?? []) if ('load' in entry.cmd) await entry.cmd.load()
  editor = new FakeEditor([core, lineClass, block, xref, layer])
  const { drawing } = editor
  const add = (index: number, name: string, attrs = {}) =>
    drawing.createLayer({ id: idOf(index), parent_id: drawing.id, name, ...attrs }, true)
  // Layer "0" is the current one and holds no line, which is why `freezeOtherLayer` leaves it out
  // below while locking and switching off include it.
  add(1, '0', { isDefault: true, isCurrentLayer: true })
  // The height serves as the layer's index too, so `idOf(200)` is "Doors", the layer of the line
  // at y 200.
  for (const [y, name] of Object.entries(lines)) add(Number(y), name)
  for (const y of [100, 200, 300])
    editor.store(ObjectNameEnum.Line, y, { x1: 100, y1: y, x2: 400, y2: y, layerId: idOf(y) })
})

const select = (...heights: number[]) =>
  editor.drawing.selectSet.addEntities(editor.drawing.entities().filter(({ attrs }) => heights.includes(attrs.y1)))

/** Texts are typed, numbers click the line at that height. */
function run(command: string, ...acts: (string | number)[]): void {
  editor.triggerCmd(command)
  for (const act of acts) {
    // An empty text stands for Enter and ends the picking. Clicks go to x 250, the middle of lines
    // that run from 100 to 400.
    if (typeof act === 'string') editor.type(act)
    else editor.click(250, act)
  }
}

/** The layers that are frozen, locked or off. */
const marked = (key: 'frozen' | 'locked' | 'off') =>
  editor.drawing.layers.filter((one) => (key === 'off' ? !one.visible : one[key])).map(({ name }) => name)

test('layers that are switched together show their objects anew once', () => {
  const { drawing } = editor
  const shown = vi.spyOn(drawing, 'updateEntity')
  const told = vi.fn()
  drawing.events.onLayersChanged.addEventListener(told)
  run('offOtherLayer', 100, '')
  expect(marked('off')).toEqual(['0', 'Doors', 'Axes'])
  expect(drawing.entities().map(({ display }) => display)).toEqual([true, false, false])
  // Three layers go off, yet the drawing is updated once and listeners are told once.
  expect([shown.mock.calls.length, told.mock.calls.length]).toEqual([1, 1])
})

describe('by what is picked', () => {
  test.each([
    ['freezeLayer', 'frozen', ['Walls', 'Doors']],
    ['freezeOtherLayer', 'frozen', ['Axes']],
    ['lockLayer', 'locked', ['Walls', 'Doors']],
    ['lockOtherLayer', 'locked', ['0', 'Axes']],
    ['offLayer', 'off', ['Walls', 'Doors']],
    ['offOtherLayer', 'off', ['0', 'Axes']],
    ['layerIsolate', 'off', ['0', 'Axes']],
  ] as const)('%s is one step, and names it', async (command, state, expected) => {
    run(command, 100, 200, '')
    expect(marked(state)).toEqual(expected)
    expect(editor.drawing.selectSet.data).toEqual([])
    expect(editor.activeCmd).toBeUndefined()
    await editor.settled()
    expect(editor.batches).toHaveLength(1)
    // A single undo must bring back all layers of the step, not just the last one.
    await editor.commitUndo()
    expect(marked(state)).toEqual([])
  })

  test('the selection is enough, unless nothing in it is meant', () => {
    select(100, 200)
    run('lockLayer')
    expect(marked('locked')).toEqual(['Walls', 'Doors'])
    // "Doors" is locked and "Axes" is not. The line at 300 is filtered out, and the one at 200 is
    // enough to run without picking.
    select(200, 300)
    run('unlockLayer')
    expect(marked('locked')).toEqual(['Walls'])
    select(300)
    run('unlockLayer')
    // The only selected line lies on an unlocked layer, so the command waits for a pick instead of
    // ending.
    expect(editor.activeCmd).toBeDefined()
    editor.click(250, 100)
    editor.type('')
    expect(marked('locked')).toEqual([])
  })

  test('the others may be locked instead, as last time', () => {
    run('layerIsolate', 100, 'l', '')
    expect(marked('locked')).toEqual(['0', 'Doors', 'Axes'])
    // With "Doors" unlocked, "0" and "Axes" are still locked. The next run gives no keyword,
    // remembers "lock" and adds "Walls".
    run('unlockLayer', 200, '')
    run('layerIsolate', 200, '')
    expect(marked('locked')).toEqual(['0', 'Walls', 'Axes'])
    run('layerIsolate', 'o', 300, '')
    expect(marked('off')).toEqual(['0', 'Walls', 'Doors'])
  })

  test('a layer becomes current with a click, and cannot be frozen then', async () => {
    run('setLayerFromSelection', 200)
    expect(editor.drawing.layers.filter(({ attrs }) => attrs.isCurrentLayer).map(({ name }) => name)).toEqual(['Doors'])
    run('setLayerFromSelection', 200)
    run('freezeLayer', 200, '')
    expect(marked('frozen')).toEqual([])
    await editor.settled()
    // Choosing the current layer again and freezing it both change nothing, so only the first
    // command leaves a batch.
    expect(editor.batches).toEqual(['SetLayerFromSelectionCmd'])
  })

  test('objects move to the layer that is named, but not from a locked one', () => {
    const layers = () => editor.drawing.entities().map((entity) => entity.layer?.name)
    // An unknown name leaves the command waiting with a hint, so "axes" can be typed next. Upper
    // and lower case are the same here.
    run('updateLayer', 100, '', 'roof')
    expect(editor.inputViewController.hint).toBe('tips.layer.unknown')
    editor.type('axes')
    expect(layers()).toEqual(['Axes', 'Doors', 'Axes'])
    run('lockLayer', 200, '')
    select(100, 200)
    // With a layer in the attributes no name is asked for. The line at 200 stays, because "Doors"
    // has just been locked.
    editor.triggerCmd('updateLayer', { layerId: idOf(1) })
    expect(layers()).toEqual(['0', 'Doors', 'Axes'])
  })
})

test('everything comes back, or what is named', async () => {
  run('offLayer', 100, 200, 300, '')
  run('openLayer', '?', 'walls, doors')
  // "?" lists only the layers that are off, so "0" is missing, and the command goes on to take the
  // names.
  expect(editor.inputViewController.history.at(-1)).toBe('Walls, Doors, Axes')
  expect(marked('off')).toEqual(['Axes'])
  run('openAllLayer')
  expect(marked('off')).toEqual([])
  run('freezeOtherLayer', 100, '')
  run('unfreezeLayer')
  expect(marked('frozen')).toEqual([])
  await editor.settled()
  const { length } = editor.batches
  // Everything is on and thawed by now, so neither command may add an empty step.
  run('unfreezeLayer')
  run('openAllLayer')
  await editor.settled()
  expect(editor.batches).toHaveLength(length)
})

test('in a referenced drawing the layer of what was clicked there is frozen; nobody draws on it', async () => {
  const { drawing } = editor
  const other = `3:${'b'.repeat(32)}`
  const inOther = (code: number, index: number) => ({ id: `${code}:${'b'.repeat(32)}:${index}`, parent_id: other })
  const layerId = inOther(7, 1).id
  // The other drawing comes from memory. This function and the reference are both in place before
  // the manager is initialised.
  drawing.options.getDrawingDataById = async () => ({
    drawing: {
      id: other,
      name: 'B',
      layers: [
        { ...inOther(7, 1), name: 'Pipes' },
        { ...inOther(7, 2), name: 'Valves' },
      ],
      nestedEntities: [{ ...inOther(4, 3), x1: 0, y1: 0, x2: 300, y2: 0, layerId }],
    },
  })
  const reference = editor.store(ObjectNameEnum.ExternalReference, 400, {
    extractId: other,
    position: { x: 100, y: 500 },
    layerId: idOf(300),
  })
  const manager = drawing.externalReferenceManager as DbExternalReferenceManager
  await manager.init()
  // The line at y 0 of the other drawing appears at y 500, from x 100 to 400, because the
  // reference is placed at 100, 500. The click at 250, 500 therefore hits it and means its layer
  // "Pipes".
  run('freezeLayer', 500, '')
  expect(marked('frozen')).toEqual(['B|Pipes'])
  await editor.settled()
  // The frozen state is kept on the reference in this drawing, under the layer's id in the other
  // one.
  expect(reference.originAttrs).toMatchObject({ changedEntitiesAttrs: [{ id: layerId, attrs: { frozen: true } }] })
  run('unfreezeLayer')
  expect(marked('frozen')).toEqual([])

  // Layer "0" stands behind all that a reference shows, but a lock can't be seen.
  drawing.zeroLayer = drawing.layerMap.get(idOf(1))
  editor.store(ObjectNameEnum.Line, 600, { x1: 100, y1: 600, x2: 400, y2: 600, layerId: idOf(1) })
  const redrawn = new Set<unknown>()
  drawing.events.onUpdateEntity.addEventListener((entities) => {
    // The event may bring one entity or a list, and `flat` treats both alike.
    for (const entity of [entities].flat()) redrawn.add(entity)
  })
  run('lockLayer', 600, '')
  expect([marked('locked').includes('0'), redrawn.size]).toEqual([true, 0])
  run('unlockLayer', 600, '')
  // Emptied so that only what switching off redraws is counted.
  redrawn.clear()
  run('offLayer', 600, '')
  // The reference lies on "Axes", not on "0", and must be redrawn all the same.
  expect(redrawn.has(reference)).toBe(true)
})
