/*
 * Tests how the properties of several objects merge into one form, how they are read and written
 * in a user's axes, and how a change reaches a selection. Most merging tests use plain objects
 * with just the two methods that the form reads; the others store lines and circles in a fake
 * editor. That editor is made anew before each test, so no object carries over.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { buildId } from '#common/ids.ts'
import { setNotifier } from '#common/program/notify.ts'
import { ObjectNameEnum, TypeEnum } from '#common/objectTypes.ts'
import core from '#database/core/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { PropertyItem } from '#database/core/objects/properties.ts'
import { DbUCS } from '#database/core/tables/ucs.ts'
import circle from '#database/entities/circle/feature.ts'
import lineClass from '#database/entities/line/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { type Described, entitiesToFormData } from './formData.ts'
import { doInUCS, seenFrom } from './inUCS.ts'
import { updateProperty } from './updateProperty.ts'

const text = (id: string) => id
/**
 * As `text` returns identifiers unchanged, the mark for differing values holds the message
 * identifier and no translation.
 */
const VARIES = '*noun.property.multi*'

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([core, lineClass, circle])
})

describe('what objects have in common', () => {
  /** One that says of itself what the record has; a row may have more to it. */
  const described = (values: Record<string, unknown>, more: Partial<PropertyItem> = {}): Described => ({
    getProperty: () => [
      {
        groupIntlId: 'group',
        items: Object.keys(values).map((name) => ({ name, intlId: name, kind: 'string', ...more })),
      },
    ],
    getPropertyByKey: (key) => values[key],
  })
  // Reduces each group to its name and its rows to key and value. 'disabled' is added only where
  // it is set, so an expectation without it also proves that the row can be edited.
  const shown = (...objects: Described[]) =>
    entitiesToFormData(objects, text).map(({ name, items }) => [
      name,
      ...items.map(({ key, value, disabled }) => [key, value, ...(disabled ? ['disabled'] : [])]),
    ])

  test('values that differ, rows that one lacks, sums', () => {
    // The second object lacks b, so that row goes. a differs and gets the mark, while c agrees
    // although it stands in another place.
    expect(shown(described({ a: 1, b: 2, c: 3 }), described({ c: 3, a: 5 }))).toEqual([
      ['group', ['a', VARIES], ['c', 3]],
    ])
    // Without a common row the group itself goes too, instead of staying empty.
    expect(shown(described({ a: 1 }), described({ b: 1 }))).toEqual([])
    // cumulativeArea is added up instead of compared: 5 + 2 = 7. The object without a value
    // neither removes the row nor spoils the sum.
    expect(
      shown(
        described({ cumulativeArea: 5 }),
        described({ cumulativeArea: undefined }),
        described({ cumulativeArea: 2 }),
      ),
    ).toEqual([['group', ['cumulativeArea', 7]]])
    // Two ways of reckoning the same length.
    expect(shown(described({ a: 0.3 }), described({ a: 0.1 + 0.2 }))).toEqual([['group', ['a', 0.3]]])
  })

  test('where objects differ, one that cannot be changed is enough', () => {
    const fixed = described({ a: 1 }, { disabled: true })
    // One disabled row among equal values leaves the merged row open. Only when a third object
    // brings in a different value does it become disabled.
    expect(shown(described({ a: 1 }), fixed)).toEqual([['group', ['a', 1]]])
    expect(shown(described({ a: 1 }), fixed, described({ a: 2 }))).toEqual([['group', ['a', VARIES, 'disabled']]])
    // Values listed here keep the row editable: 0 and 2 match an entry, 1 matches none.
    const enableEdit = [{ a: 0 }, { a: 2 }]
    expect([0, 1, 2].map((a) => shown(described({ a }, { enableEdit }))[0][1])).toEqual([
      ['a', 0],
      ['a', 1, 'disabled'],
      ['a', 2],
    ])
  })

  test('a line and a circle share only what every object has', () => {
    const line = editor.store(ObjectNameEnum.Line, 1, { x1: 0, y1: 0, x2: 10, y2: 0, color: '1' })
    const round = editor.store(ObjectNameEnum.Circle, 2, { cx: 0, cy: 0, radius: 5, color: '1' })
    // Coordinates and radius belong to one of the two only, so a single group is left.
    const [group, ...others] = entitiesToFormData([line, round], text)
    expect([group.name, others]).toEqual(['noun.routine', []])
    expect(group.items.find(({ key }) => key === 'color')?.value).toBe('1')
  })
})

describe('for the axes of the user', () => {
  /** x points up, from (100, 0). */
  const upright = () =>
    new DbUCS({ origin: { x: 100, y: 0 }, xDir: { x: 0, y: 1 }, yDir: { x: -1, y: 0 } }, editor.drawing)
  const line = () => editor.store(ObjectNameEnum.Line, 1, { x1: 100, y1: 20, x2: 90, y2: 30 })
  const ends = ({ attrs: { x1, y1, x2, y2 } }: DbEntity) => [x1, y1, x2, y2].map((n) => expect.closeTo(n, 9))

  test('places are read and written there, and a failure leaves everything as it was', async () => {
    const entity = line()
    // The start (100, 20) lies 20 above the origin (100, 0), and up is the x axis here, so its x
    // reads 20.
    expect(seenFrom(upright(), entity).getPropertyByKey('x1')).toBeCloseTo(20, 9)
    const before = entity.attrs
    // The error has to reach the caller, and the attributes must be equal to those from before.
    expect(() =>
      doInUCS(entity, upright(), () => {
        throw new Error('no')
      }),
    ).toThrow('no')
    expect(entity.attrs).toEqual(before)

    // Takes everything from the editor's view except the coordinate, so the write goes through the
    // upright axes.
    const view = Object.create(editor.drawingView, { coordinate: { value: { ucsHere: upright() } } })
    await updateProperty(view, [entity], { key: 'x1', kind: 'linear-unit' }, 50)
    // Setting x to 50 there moves the start from (100, 20) to (100, 50) in the drawing. The end
    // must stay at (90, 30).
    expect([100, 50, 90, 30]).toEqual(ends(entity))
  })
})

test('what lies on a locked layer stays as it is', async () => {
  const { drawing } = editor
  const layerId = buildId(TypeEnum.layer, drawing.id as string, 9)
  drawing.createLayer({ id: layerId, parent_id: drawing.id, name: 'Axes', locked: true }, true)
  // Only the second line gets the locked layer; spreading `false` adds no attribute to the first.
  const [free, locked] = [1, 2].map((index) =>
    editor.store(ObjectNameEnum.Line, index, { x1: 0, y1: 0, x2: 9, y2: 0, ...(index === 2 && { layerId }) }),
  )
  const told = vi.fn()
  const end = setNotifier({ tell: told, ask: async () => undefined })
  await updateProperty(editor.drawingView, [free, locked], { key: 'color', kind: 'color' }, '3')
  end()
  // One locked object doesn't stop the change of the free one. It is counted in the warning
  // instead.
  expect([free.attrs.color, locked.attrs.color]).toEqual(['3', undefined])
  expect(told).toHaveBeenCalledWith('tips.property.locked', { count: 1 }, 'warning')
})

test('a number that no object can have is told, one that some have is not', async () => {
  const circles = [1, 2].map((index) => editor.store(ObjectNameEnum.Circle, index, { cx: 0, cy: 0, radius: index }))
  const told = vi.fn()
  const end = setNotifier({ tell: told, ask: async () => undefined })
  const set = (radius: number) =>
    updateProperty(editor.drawingView, circles, { key: 'radius', kind: 'linear-unit' }, radius)
  // The first call changes one circle from 1 to 2 and finds the other there already. The second
  // changes neither, and that alone is no reason for a warning.
  await set(2)
  await set(2)
  expect(told).not.toHaveBeenCalled()
  // A radius of 0 is refused for both circles, so they keep the 2 from before and the user is
  // told.
  await set(0)
  end()
  expect(told).toHaveBeenCalledWith('field.wrong', {}, 'warning')
  expect(circles.map(({ attrs }) => attrs.radius)).toEqual([2, 2])
})
