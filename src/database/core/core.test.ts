/*
 * Runs a real drawing through its core duties: records and drafts, inherited style, line types,
 * selection, groups, locking and coordinates. Before each test a new drawing is made from freshly
 * registered classes, and the helpers `box` and `layer` put objects into whichever drawing is
 * current, so nothing carries over from one test to the next. Most checks read a value, change
 * something and read again, which shows whether kept values are renewed. Where `toBe` is used, the
 * identity of the object is part of what is promised.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { ClassManager } from '#common/program/classManager.ts'
import type { Bbox } from '#geometry/base/types.ts'
import { removeOutliers } from './drawing/boxes.ts'
import { DbDrawing } from './drawing/drawing.ts'
import { DbEntity } from './objects/entity.ts'
import { DbGroup } from './tables/group.ts'
import { DbLayer } from './tables/layer.ts'
import { DbLayerGroup } from './tables/layerGroup.ts'
import {
  getPatternLength,
  getStrokeDashArray,
  getStrokeWidth,
  isoLineTypeMap,
  lineTypeMap,
} from './tables/lineTypes.ts'
import type { DbObject } from './objects/object.ts'
import { getChangedKeys } from './objects/record.ts'
import { mapRefs, readRefs } from './references/refs.ts'
import { GroupSnapDisplayMode } from './drawing/selectSet.ts'
import { transformPointToUCS, transformPointToWCS } from './tables/ucs.ts'
import { DbUDO } from './tables/udo.ts'

const HASH = '0123456789abcdef0123456789abcdef'
const DRAWING = `3:${HASH}`
/**
 * A type code, the hash and an index: `id(4, 1)` is `4:`, the hash and `:1`. The draw order test
 * relies on the index at the end.
 */
const id = (code: number, index: number) => `${code}:${HASH}:${index}`

class Box extends DbEntity {
  static override readonly typeName = 'line'
  /**
   * One unit wide and high from its own x and y, so a test can read a move straight from `minX`.
   */
  override calculateBbox(): Bbox {
    const { x, y } = this.attrs
    return { minX: x, minY: y, maxX: x + 1, maxY: y + 1 }
  }
  /**
   * One grip for each box keeps the grip counts in the selection tests easy to predict.
   */
  override getGripPoints() {
    return [{ x: this.attrs.x, y: this.attrs.y }]
  }
}

let drawing: DbDrawing
/**
 * The given attributes are spread last and so override the defaults. Boxes made without a position
 * all lie at 0, 0.
 */
const box = (index: number, attrs: object = {}) => {
  const entity = drawing.createNormalEntity<Box>('line', { id: id(4, index), parent_id: DRAWING, x: 0, y: 0, ...attrs })
  drawing.addEntity(entity, true)
  return entity
}
const layer = (index: number, attrs: object) =>
  drawing.createLayer({ id: id(7, index), parent_id: DRAWING, name: '', ...attrs }, true)

beforeEach(() => {
  const classes = new ClassManager()
  for (const cls of [Box, DbLayer, DbLayerGroup, DbGroup, DbUDO]) classes.registerClass(cls.typeName, cls as never)
  drawing = new DbDrawing({ id: DRAWING, systemVariable: { lwdisplay: true, lineWeightScale: 1 } }, null, {
    classes: Object.assign(classes, { drawingNameMap: [] }) as never,
  })
})

describe('records', () => {
  // A changed leaf is named before the object that holds it, while a list is named only as a
  // whole. A key that has gone counts as changed. The first row also differs in `id`, which is not
  // reported.
  test.each([
    [{ a: { b: 1 }, id: 'x' }, { a: { b: 2 }, id: 'y' }, ['a.b', 'a']],
    [{ pts: [1, 2] }, { pts: [1, 3] }, ['pts']],
    [{ pts: [{ x: 1 }] }, { pts: [{ x: 2 }] }, ['pts']],
    [{ a: 1, b: 2 }, { a: 1 }, ['b']],
    [{}, {}, []],
  ])('paths that differ between %j and %j', (first, second, paths) => {
    expect(getChangedKeys(first, second)).toEqual(paths)
  })

  test('references are found and rewritten at every depth', () => {
    const record = { styleId: 'a', customedProps: { ids: ['a', 'b'] }, texts: [{ layerId: 'b' }] }
    const refs = [
      { path: 'styleId' },
      { path: 'customedProps.ids[]' },
      { path: 'texts[].layerId' },
      { path: 'none[].x' },
    ]
    // Results follow the order of the paths: `styleId` gives a, the ids give a and b, the texts
    // give b. A path whose list doesn't exist gives nothing instead of failing.
    expect(refs.flatMap((r) => readRefs(record, r.path))).toEqual(['a', 'a', 'b', 'b'])
    const renamed = mapRefs(record, refs, (one) => (one === 'a' ? 'A' : one))
    expect(renamed).toEqual({ styleId: 'A', customedProps: { ids: ['A', 'b'] }, texts: [{ layerId: 'b' }] })
    // The renaming must work on a copy: the source still says a.
    expect([record.styleId, renamed.texts]).toEqual(['a', record.texts])
    // If no reference changes, the very same record comes back, so callers can tell by identity
    // that nothing happened.
    expect(mapRefs(record, refs, (one) => one)).toBe(record)
  })

  test('an update leaves the committed record alone and can be dropped', () => {
    const entity = box(1)
    // Taken before the update, to show that the draft doesn't write through to this object.
    const committed = entity.attrs
    entity.updateAttrs((draft) => {
      draft.x = 5
    })
    expect([committed.x, entity.attrs.x, entity.originAttrs]).toEqual([0, 5, committed])
    expect(entity.changedKeys).toEqual(['x'])
    // The box has to follow the draft, and go back to 0 once the draft is dropped.
    expect(entity.bbox().minX).toBe(5)
    entity.clearTempAttrs()
    expect([entity.attrs, entity.bbox().minX]).toEqual([committed, 0])
  })

  test('a recipe that sets the same value changes nothing', () => {
    const entity = box(1)
    const hook = vi.spyOn(entity, 'onAttrsChanged')
    entity.updateAttrs((draft) => {
      draft.x = 0
    })
    expect(hook).not.toHaveBeenCalled()
    // Identity matters here: an update without effect must not leave a draft that merely equals
    // the committed record.
    expect(entity.attrs).toBe(entity.originAttrs)
  })

  test('client identifiers find objects that never asked for one before', () => {
    const entity = box(1)
    // Reading `cid` is enough to make the lookup work, yet the identifier isn't written into the
    // attributes.
    expect(drawing.getObject(entity.cid)).toBe(entity)
    expect(entity.attrs.cid).toBeUndefined()
  })
})

describe('style in force', () => {
  // An own value of 0 or more wins, -1 asks the layer and -2 asks the block. Without a block, -2
  // gives 0 even though the layer has 50. On layer 0, -1 takes the 40 of the parent style instead
  // of the layer's value.
  test.each([
    { of: 'an own value', opacity: 30, layerOpacity: 50, parent: { opacity: 40 }, expected: 30 },
    { of: 'by block without a block', opacity: -2, layerOpacity: 50, expected: 0 },
    { of: 'by layer', opacity: -1, layerOpacity: 50, expected: 50 },
    { of: 'layer 0 inside a block', opacity: -1, name: '0', parent: { opacity: 40 }, expected: 40 },
  ])('opacity: $of', ({ opacity, layerOpacity = 0, name = 'A', parent, expected }) => {
    // The layer holds its transparency as text, while the expected opacity is a number.
    layer(1, { name, transparency: String(layerOpacity) })
    const entity = box(1, { opacity, layerId: id(7, 1) })
    if (parent) entity.setParentStyle(parent)
    expect(entity.opacity).toBe(expected)
  })

  // The scale is no plain factor on the width: a weight of 50 is 5 pixels wide at scale 1 and at
  // scale 6 alike.
  test.each([
    [1, 20, 1],
    [1, 50, 5],
    [0.5, 40, 3],
    [6, 50, 5],
  ])('at line weight scale %d a weight of %d is %d pixels wide', (lineWeightScale, lineWeight, expected) => {
    // This replaces the whole set of variables, so `lwdisplay` has to be given again.
    drawing.updateAttrs((draft) => {
      draft.systemVariable = { lwdisplay: true, lineWeightScale }
    })
    expect(box(1, { lineWeight }).lineWeightValue).toBe(expected)
  })

  test('an unknown layer falls back to the current one, and a change of layer reaches what is cached', () => {
    layer(1, { name: '0' })
    const current = layer(2, { name: 'Walls', isCurrentLayer: true, color: '1' })
    // No layer has index 99. The current layer must step in, not layer 0, which exists as well.
    const entity = box(1, { layerId: id(7, 99) })
    expect([entity.layer, entity.color, entity.display]).toEqual([current, '1', true])
    current.updateAttrs((draft) => {
      draft.visible = false
    })
    // `display` was read as true a few lines above, so a value kept from then would be wrong now.
    // This call tells the drawing about the changed layer.
    drawing.updateLayer(current)
    expect(entity.display).toBe(false)
  })

  test('draw order follows the sort table; what is not committed lies on top', () => {
    // The table has to be there before the boxes ask for their order. Box 3 has an entry, and its
    // text 12 is read as a decimal number; box 4 has none and falls back to its own index.
    drawing.sortentsTable = { attrs: { idSortMap: { 3: '12' } } } as unknown as DbObject
    expect([box(3).order, box(4).order]).toEqual([12, 4])
    expect(drawing.createPreviewEntity('line', {}).order).toBe(Number.MAX_VALUE)
  })
})

describe('line types', () => {
  test('a drawing’s own come first, then the metric ones where they are in force', () => {
    const own = { name: 'CENTER', patternLength: 1, shapeItems: [] }
    expect(getStrokeDashArray('CENTER', new Map([['CENTER', own]]))).toBe(own)
    // Without own line types the third argument decides which shared map is asked.
    expect(getStrokeDashArray('CENTER', undefined, 'acadiso')).toBe(isoLineTypeMap.get('CENTER'))
    // An unknown name still gives something to draw with.
    expect(getStrokeDashArray('nobody knows')).toBe(lineTypeMap.get('Continuous'))
    expect(getPatternLength('ELECTRIC_F')).toBe(0)
  })
  test('dashes take the scale of their entity and that of the drawing', () => {
    drawing.updateAttrs((draft) => {
      draft.systemVariable = { ltscale: 100 }
    })
    const entity = box(1, { lineType: 'DASHED', lineTypeScale: 0.5 })
    // 0.5 of the entity times 100 of the drawing makes 50, and the pattern length grows by the
    // same factor.
    expect(entity.getDrawStyle().lineTypeScale).toBe(50)
    expect(entity.lineType.patternLength).toBe(50 * entity.getOriginLineType().patternLength)
  })
  test('stroke widths', () => {
    // Weights of 25 and less, even -1, end at a width of 1. `map` also hands over index and list,
    // so further parameters of the function must not alter these results.
    expect([0, 25, 30, 50, 140, 158, 200, 211, -1].map(getStrokeWidth)).toEqual([1, 1, 3, 5, 13.5, 14, 16, 16.5, 1])
  })
  test('texts take their font from this drawing, not from the shared table', () => {
    const entity = box(1, { lineType: 'WSD_J' })
    const shared = getStrokeDashArray('WSD_J')
    expect(entity.getOriginLineType().shapeItems[1].fontSize).toBe(3)
    // The shared entry serves other drawings too, so the font size must be set on a copy.
    expect(shared.shapeItems[1].fontSize).toBeUndefined()
    // The copy is made once and then kept; a new one for each call would fail here.
    expect(entity.getOriginLineType()).toBe(entity.getOriginLineType())
  })
})

describe('selection', () => {
  const group = () => {
    const members = [box(1), box(2), box(3)]
    const made = drawing.createObject<DbGroup>('group', {
      id: id(31, 1),
      name: '',
      description: '',
      ids: members.map((m) => m.id),
    })
    // The data store learns of the members through this call, as it would when a group is
    // committed.
    drawing.dataStore.handleGroupCommit(made, 'create')
    return { members, made }
  }

  test('picking one member selects the group, unselecting one frees it', () => {
    const { members } = group()
    const { selectSet } = drawing
    selectSet.addEntity(members[1])
    // The second member was picked, but the selection lists all three in the order of the group.
    expect(selectSet.data).toEqual(members)
    expect(members.every((m) => selectSet.hasGripPoint(m))).toBe(true)
    selectSet.removeEntity(members[0])
    // Taking out one member releases the other two and their grips as well.
    expect([selectSet.getSelectNum(), selectSet.gripPointMap.size]).toEqual([0, 0])
  })

  test('members stay when the group names them anew', () => {
    const { members, made } = group()
    const [first, ...others] = members
    // The group first names its members by `id`, the earlier attributes given here use `cid`, and
    // the new ones use `selId`. Membership must therefore go by the entity meant, not by the text
    // of its identifier.
    const before = { ...made.attrs, ids: members.map((member) => member.cid) }
    made.attrs = { ...made.attrs, ids: others.map((member) => member.selId) }
    drawing.dataStore.handleGroupCommit(made, 'update', before)
    expect(others.every((member) => drawing.getEntityParentGroups(member).includes(made))).toBe(true)
    expect(drawing.getEntityParentGroups(first)).toEqual([])
  })

  test('a group shown by its centre has the only grip', () => {
    const { members, made } = group()
    drawing.selectSet.groupSnapDisplayMode = GroupSnapDisplayMode.CenterSnap
    drawing.selectSet.addEntity(members[0])
    // Three boxes would bring three grips; in this mode a single one stands under the identifier
    // of the group.
    expect([...drawing.selectSet.gripPointMap.keys()]).toEqual([made.selId])
  })

  test('destroyed entities leave selection, lists and index', () => {
    const [a, b] = [box(1), box(2)]
    drawing.selectSet.addEntities([a, b])
    drawing.destroyEntity(a)
    expect([drawing.selectSet.data, drawing.entities()]).toEqual([[b], [b]])
    // Both boxes cover this same area, so only the removal from the index can explain that one is
    // found.
    expect(drawing.searchEntities({ minX: 0, minY: 0, maxX: 1, maxY: 1 })).toEqual([b])
    expect(drawing.getObject(a.id)).toBeUndefined()
  })
})

test('a table that is read again renews its objects, which count as unchanged', () => {
  const record = { id: id(8, 1), name: 'A', ids: [] }
  drawing.loadLayerGroups({ ...record })
  // The loader takes a single record or a list. The same id comes again with another name, and one
  // renewed object must remain, not two.
  drawing.loadLayerGroups([{ ...record, name: 'B' }])
  expect(drawing.layerGroups.map((group) => [group.attrs.name, group.isChanged])).toEqual([['B', false]])
})

test('an object that a command has put back as it was counts as unchanged', () => {
  const line = box(1)
  const before = line.attrs
  line.updateAttrs((draft) => {
    draft.color = '3'
  })
  expect(line.isChanged).toBe(true)
  line.replaceAttrs(before)
  // Being changed is not a mark that sticks: once the earlier attributes are back, it is false
  // again.
  expect([line.isChanged, line.attrs]).toEqual([false, before])
})

describe('the drawing', () => {
  test('a drawing open for reading stays locked', () => {
    const heard = vi.fn()
    drawing.events.lockChange.addEventListener(heard)
    drawing.mode = 'read'
    drawing.lock = true
    drawing.lock = true
    drawing.lock = false
    expect(drawing.lock).toBe(true)
    // Setting the same value twice is heard once, and the refused unlocking isn't heard at all.
    expect(heard.mock.calls).toEqual([[true]])
  })

  test('lists by type and by kind are renewed when their members change', () => {
    const a = box(1)
    const list = drawing.getModelsByTypeName('line')
    // While no member changes, the same list is handed out again. The next box must make it stale.
    expect(drawing.getModelsByTypeName('line')).toBe(list)
    const b = box(2)
    expect(drawing.getModelsByTypeName('line')).toEqual([a, b])
    const udo = new DbUDO({}, 'frameSetting', drawing)
    // Constructing the object doesn't list it; `onCreate` does. Asking here also lets an empty
    // list be kept, which must then be renewed.
    expect(drawing.getUdosByType('frameSetting')).toEqual([])
    udo.onCreate({ id: id(37, 1), sub_type: 'frameSetting' })
    expect(drawing.getUdosByType('frameSetting')).toEqual([udo])
    udo.onDestroy()
    expect(drawing.getUdosByType('frameSetting')).toEqual([])
  })

  test('far boxes don’t count for the extents', () => {
    const near = Array.from({ length: 10 }, (_, i) => ({ minX: i, minY: i, maxX: i + 1, maxY: i + 1 }))
    const far = { minX: 1e6, minY: 0, maxX: 1e6 + 1, maxY: 1 }
    // Reaches just as far as the other one but starts among the near boxes, and is therefore kept.
    const half = { minX: 5, minY: 5, maxX: 1e6, maxY: 6 }
    expect(removeOutliers([...near, far])).toEqual(near)
    expect(removeOutliers([...near, half])).toEqual([...near, half])
    expect(removeOutliers([])).toEqual([])
  })

  test('references between sheets', () => {
    const project = (crossReference?: object) => {
      drawing.initData(undefined, { properties: { crossReference } })
      return drawing.project
    }
    expect(project().getFormattedReference('A1', '7')).toBe('A1.7')
    expect(project().getFormattedReference('A1', '7', true)).toBe('7')
    // Only the first `%N` is replaced; the second stays as text.
    expect(project({ betweenDrawingFormat: '%N-%N/%S' }).getFormattedReference('B', '3')).toBe('3-%N/B')
    // In a replacement string `$&` would stand for the matched text, so the number has to be
    // inserted literally.
    expect(project().getFormattedReference('A1', '$&')).toBe('A1.$&')
  })

  test('user coordinates', () => {
    // Axes turned by a quarter: from the origin, 10, 5 lies 5 along the x axis 0, 1 and 0 along y,
    // which gives 5, 0.
    const [origin, x, y] = [
      { x: 10, y: 0 },
      { x: 0, y: 1 },
      { x: -1, y: 0 },
    ]
    expect(transformPointToUCS({ x: 10, y: 5 }, origin, x, y)).toEqual({ x: 5, y: 0 })
    expect(transformPointToWCS({ x: 5, y: 0 }, origin, x, y)).toEqual({ x: 10, y: 5 })
    expect(() => transformPointToUCS({ x: 1, y: Number.NaN }, origin, x, y)).toThrow(
      'Input parameters must be valid numbers.',
    )
    expect(() => transformPointToUCS({ x: 1, y: 1 }, origin, x)).toThrow('Missing required input parameters.')
  })
})
