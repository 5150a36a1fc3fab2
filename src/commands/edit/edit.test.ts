/*
 * Runs the editing commands in a fake editor, driven by clicks, typed answers and keys, and checks
 * the geometry, the stored batches and whether a command is still active. The dialog tests use a
 * small block class defined here, whose size shows directly in its bounding box. Each test gets a
 * fresh editor, while the mocks live longer and have to be reset.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { AngleUnitEnum } from '#common/numbers/angleUnits.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import partNumber from '#database/entities/partSequence/feature.ts'
import type { DialogPort } from '#editor/ports.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import constraint from './constraint/feature.ts'
import editEntity from './editEntity/feature.ts'
import partSequence from './partSequence/feature.ts'

/** A square whose side is changed in a dialog; one with a command of its own says so. */
class Square extends DbCustomBlockEntity<{ side: number; cmdKey?: string }> {
  static override readonly typeName = 'square'
  /**
   * The only line runs from (0, 0) to (side, side), so for a square placed at the origin the
   * largest x of the box equals the side. The tests read the side that way.
   */
  override buildTemplateEntitiesAttributes({ side }: { side: number }): TemplateRecord[] {
    return [{ typeName: ObjectNameEnum.Line, x1: 0, y1: 0, x2: side, y2: side }]
  }
  /**
   * Without a cmdKey in the properties this names just the dialog, and the edit command goes on to
   * open it.
   */
  override getEditEntityAttrs = () => ({ dlgKey: 'squareSize', cmdKey: this.customedProps.cmdKey })
  override editEntityByUIParams({ side }: Record<string, any>) {
    this.updateCustomedProps((props) => {
      props.side = side
    })
  }
}

const started = vi.fn()
class OwnCmd extends BaseCmd {
  override initJig({ entityId }: this['attrs']) {
    started(entityId)
    // No jig is needed: the test only asks whether the command was started, and with which entity.
    return undefined
  }
}

let editor: FakeEditor
beforeEach(() => {
  // The mock is shared by the whole module, so calls from an earlier test would spoil the check
  // for exactly one call.
  started.mockReset()
  const own = { commands: [{ name: 'editSquare', cmd: OwnCmd }] }
  editor = new FakeEditor([
    line,
    multiText,
    block,
    partNumber,
    constraint,
    editEntity,
    partSequence,
    { customClasses: [Square] },
    own,
  ])
})

describe('an object is edited in its dialog', () => {
  let square: Square
  const showModal = vi.fn()
  // The flag decides whether the edit command finds a panel registered for it or has to fall back
  // on the editor's dialogs. The mock is reset only where a panel is registered, just before the
  // command starts.
  const open = (more = {}, hasPanel = true) => {
    square = editor.drawing.createNormalEntity<Square>('square', {
      id: `40:${'0'.repeat(32)}:5`,
      parent_id: editor.drawing.id,
      position: { x: 0, y: 0 },
      customedProps: { side: 10, ...more },
    })
    editor.drawing.addEntity(square)
    editor.externalUI = hasPanel ? [{ cmd: 'editEntity', externalUI: { showModal: showModal.mockReset() } }] : []
    editor.triggerCmd('editEntity', { entityId: square.id })
  }
  // Plays the part of the panel: it sends new parameters through the event manager that the
  // command handed over when it opened the modal.
  const changeTo = (side: number) => showModal.mock.lastCall?.[0].eventManager.dispatch({ side })

  // The box changes while no batch exists yet. Only the closing message ends the jig, and with
  // that the command commits its one batch.
  test('what is changed there is seen at once, and stored when it closes', async () => {
    open()
    expect(showModal.mock.lastCall?.[0]).toMatchObject({ modalName: 'squareSize', updated: square })
    changeTo(40)
    expect([square.bbox().maxX, editor.batches]).toEqual([40, []])
    showModal.mock.lastCall?.[0].eventManager.dispatch('closed')
    await editor.settled()
    expect([editor.batches, editor.activeCmd]).toEqual([['EditEntityCmd'], undefined])
  })

  test.each([
    { answer: 'confirm', expected: 40 },
    // Without an answer what was changed there is given up.
    { answer: 'closed', expected: 10 },
  ])('or in the dialog that it names, where the command has no panel: $answer', ({ answer, expected }) => {
    const dialogs = { showDialog: vi.fn<DialogPort['showDialog']>(), closeDialog: vi.fn() }
    Object.assign(editor, { dialogs })
    open({}, false)
    // The third argument is the callback through which a dialog reports. A change is applied at
    // once; closing without "done" cancels the jig, which puts the side back from 40 to 10.
    const [key, , tell] = dialogs.showDialog.mock.lastCall ?? []
    expect(key).toBe('squareSize')
    tell?.('change', { side: 40 })
    expect(square.bbox().maxX).toBe(40)
    tell?.(answer)
    expect([square.bbox().maxX, editor.activeCmd]).toEqual([expected, undefined])
  })

  // The square had no pending change when the dialog opened, so going back means clearing the
  // temporary attributes. That is why it must not count as changed afterwards.
  test('Esc puts it back', () => {
    open()
    changeTo(40)
    editor.key('Escape')
    expect([square.bbox().maxX, square.isChanged, editor.activeCmd]).toEqual([10, false, undefined])
  })

  // A command key other than the running command's name hands the entity over before any jig is
  // made, so no panel may open.
  test('or by the command that it names', () => {
    open({ cmdKey: 'editSquare' })
    expect(started).toHaveBeenCalledExactlyOnceWith(square.id)
    expect(showModal).not.toHaveBeenCalled()
  })
})

/**
 * Reads the second entity, which is the line that adapts in both constraint tests. Rounding hides
 * the floating point error of the computed ends.
 */
const ends = () =>
  editor.drawing
    .entities()[1]
    .getEndPoints()
    .map(({ x, y }) => [x, y].map(Math.round))

test('a line becomes as long as another at the end that was picked', () => {
  editor.store(ObjectNameEnum.Line, 1, { x1: 0, y1: 0, x2: 100, y2: 0 })
  editor.store(ObjectNameEnum.Line, 2, { x1: 300, y1: 500, x2: 300, y2: 540 })
  editor.triggerCmd('equalConstrain')
  editor.click(50, 0)
  // This click is 5 away from the end at y 500 and 35 from the one at y 540, so the first one
  // moves: 540 - 100 = 440.
  editor.click(300, 505)
  expect(ends()).toEqual([
    [300, 440],
    [300, 540],
  ])
})

// The turned line is 100 long, since 60 and 80 are the legs of a right triangle. At a right angle
// its free end therefore lands at 100 or -100 on the y axis, on the side where it was. In the last
// row 100 gradians are the same 90 degrees.
test.each([
  { side: 'above', y2: 80, expected: [0, 100], typed: '90' },
  { side: 'below', y2: -80, expected: [0, -100], typed: '90' },
  { side: 'above', y2: 80, expected: [0, 100], typed: '100g', angleUnits: AngleUnitEnum.Grad },
])('a line $side another one turns about their corner by $typed', ({ y2, expected, typed, angleUnits }) => {
  editor.drawing.updateAttrs((draft) => {
    draft.systemVariable = { ...draft.systemVariable, angleUnits }
  })
  editor.store(ObjectNameEnum.Line, 1, { x1: 400, y1: 0, x2: 0, y2: 0 })
  editor.store(ObjectNameEnum.Line, 2, { x1: 60, y1: y2, x2: 0, y2: 0 })
  editor.triggerCmd('angleConstraint')
  editor.click(300, 0)
  editor.click(30, y2 / 2)
  editor.type(typed)
  expect(ends()).toEqual([expected, [0, 0]])
})

test('parts are numbered on from the highest number, or by one that is typed', async () => {
  const number = (...texts: string[]) => {
    editor.triggerCmd('generateSequence')
    // The part is clicked before anything is typed, so the expected position also proves that the
    // first point survives a question asked in between.
    editor.click(100, 100)
    for (const text of texts) editor.type(text)
    editor.click(150, 180)
    return editor.settled()
  }
  // The first run has to be stored before the second starts, because the next number is read from
  // the drawing when the jig is created: 7 is typed, 8 follows by itself.
  await number('n', '7')
  await number()
  expect(editor.drawing.entities().map(({ attrs }) => [attrs.position, attrs.customedProps])).toMatchObject(
    [7, 8].map((n) => [
      { x: 100, y: 100 },
      { turnPoint: { x: 150, y: 180 }, sequences: [n] },
    ]),
  )
})
