import { describe, expect, test } from 'vitest'
import { type BarItem, type BarPlace, type Tool, toolItem } from '#common/program/bars.ts'
import { getLeftBarData, getLeftBarDataItemByKey, generalTables, type LeftBarTables } from './leftBar.ts'
import { arrange, chooseFace, fitRegions, initData, type RibbonRegion } from './ribbon.ts'

/**
 * The key isn't given here: toolItem derives it from the command, so the tests expect "Zoom" for
 * "zoom".
 */
const tool = (place: BarPlace, cmd: string, iconSize?: number): Tool<BarItem> => ({
  place,
  item: toolItem({ action: { cmd }, iconSize }),
})
/**
 * The command find stands at two places on purpose, to show that readers get it once. The first
 * entry is also compared by identity in the last test.
 */
const tools = [
  tool('home.draw', 'drawLine', 24),
  tool('home.draw', 'drawArc'),
  tool('home.properties', 'find'),
  tool('view', 'zoom'),
  tool('view', 'find'),
  tool('layout', 'viewport'),
]
const text = (id: string) => id.replace('menu.ribbon.', '')
const namesOf = (regions: RibbonRegion[]) =>
  regions.map(({ regionName, firstDisplayItems }) => [regionName, ...firstDisplayItems.children.map(({ key }) => key)])

test('the tab of sheets is there while one is shown; readers have one tab with each of their tools once', () => {
  // Only zoom and find are allowed, so home is there because of find alone.
  const editor = { isAllowedCmd: (cmd: string) => ['zoom', 'find'].includes(cmd) }
  // Index 0 is a sheet like others; only undefined means that none is shown.
  const keys = (newIndex?: number) => initData(tools, { editor, text, newIndex }).map(({ key }) => key)
  expect(keys()).toEqual(['home', 'view'])
  expect(keys(0)).toEqual(['home', 'view', 'layout'])
  const reading = initData(tools, { editor, text, lock: true })
  expect(reading.map(({ key, configData }) => [key, namesOf(configData)])).toEqual([
    ['view', [['view', 'Zoom', 'Find']]],
  ])
})

test('what was pressed becomes the face of its group, with its name where the group wants that', () => {
  const [line, arc] = [toolItem({ action: { cmd: 'drawLine' } }), toolItem({ action: { cmd: 'drawArc' } })]
  // The two groups differ in one flag, so a difference between their faces can only come from it.
  const groups = [true, false].map(
    (isReplaceSelectedName): BarItem => ({
      type: 'GROUP',
      children: [line, arc],
      defaultItem: line,
      isReplaceSelectedName,
    }),
  )
  const region = {
    regionName: '',
    isAdaptive: true,
    firstDisplayItems: { children: groups },
    otherHideItems: { children: [] },
  }
  const [tab] = chooseFace([{ key: 'home', title: '', configData: [region] }], arc)
  // Both faces take the icon of the arc. Only the first takes its name too; the second keeps that
  // of the line.
  const faces = tab.configData[0].firstDisplayItems.children.map(({ defaultItem }) => defaultItem)
  expect(faces.map((face) => [face?.icon, face?.intlId])).toEqual([
    ['drawArc', 'cmd.drawArc'],
    ['drawArc', 'cmd.drawLine'],
  ])
})

describe('room in the ribbon', () => {
  // Keys count from 0 and the large tools come first: region(2, 10) has 0 and 1 large, and 2 to 11
  // small. Fields stand before them all.
  const region = (large: number, small: number, fields: BarItem[] = []): RibbonRegion => {
    const item = (i: number): BarItem => ({ type: 'BUTTON', key: `${i}`, iconSize: i < large ? 24 : undefined })
    const children = [...fields, ...[...Array(large + small).keys()].map(item)]
    return { regionName: '', isAdaptive: true, firstDisplayItems: { children }, otherHideItems: { children: [] } }
  }
  // The same width for every text keeps the results independent of fonts.
  const measure = () => 40

  test('small tools stand in two rows, beside and above a field', () => {
    const field: BarItem = { type: 'COMPONENT', component: 'layers', width: 82 }
    const { rows } = arrange(region(0, 5, [field]), measure)
    // The field is as wide as three tools; the fourth and the fifth go where the row is shorter.
    expect(rows.map((row) => row.map(({ key, component }) => component ?? key))).toEqual([
      ['0', '1', '2', '3'],
      ['layers', '4'],
    ])
  })

  // The edge is 254 - 98 - 145 = 11. One pixel less costs a whole column, hence two tools. At 154,
  // two large tools and one column take 98 + 29 + 11 = 138, while a second column would need 167.
  // At 90, two large ones would need 109, and one takes 60.
  test.each([
    // Two large tools of 49 pixels, ten small ones in five columns of 29, and the edge: 254.
    { room: 254, shown: [12] },
    { room: 253, shown: [10] },
    { room: 154, shown: [4] },
    // Large ones go last, and one of them stays.
    { room: 90, shown: [1] },
    { room: 10, shown: [1] },
  ])('in $room pixels', ({ room, shown }) => {
    const fitted = fitRegions([region(2, 10)], measure, room)
    expect(fitted.map(({ large, rows }) => large.length + rows.flat().length)).toEqual(shown)
    // Nothing gets lost: at 154, four tools are shown and the other eight are in the list.
    expect(fitted[0].rest).toHaveLength(12 - shown[0])
  })
})

test('keys in lower case name groups, others tools; what only a discipline has comes as a copy', () => {
  // This tool is missing from the general ones and lies two levels deep in a discipline, so the
  // lookup has to descend to find it.
  const wall = toolItem({ action: { cmd: 'drawWall' } })
  const tables: LeftBarTables = {
    ...generalTables(tools),
    leftBarConfigGroup: [
      { key: 'arch', children: [{ type: 'LAYOUT', children: [{ type: 'GROUP', children: [wall] }] }] },
    ],
  }
  expect(getLeftBarDataItemByKey('home.draw', tables)?.type).toBe('GROUP')
  // A general tool comes back as the very same object, unlike the copy below.
  expect(getLeftBarDataItemByKey('DrawLine', tables)).toBe(tools[0].item)
  const copy = getLeftBarDataItemByKey('DrawWall', tables)
  expect(copy).toEqual(wall)
  expect(copy).not.toBe(wall)
  // In a list, an unknown key and the key of a group both drop out, and the tools keep the order
  // asked for.
  expect(
    getLeftBarData(['DrawWall', 'nobody', 'home.draw', 'DrawArc'], tables)?.children?.map(({ key }) => key),
  ).toEqual(['DrawWall', 'DrawArc'])
  // A single unknown key gives no bar at all.
  expect(getLeftBarData('nobody', tables)).toBeUndefined()
})
