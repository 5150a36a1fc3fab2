/*
 * Checks how a system symbol is found for a plane symbol, for supply and for drainage, and which
 * pair a panel opens with. The symbols are plain names made here, so no library or drawing is
 * read.
 */
import { expect, test } from 'vitest'
import { type AttachmentSymbols, type Named, symbolsAtOpening } from './attachmentSymbols.ts'
import * as drainage from './drainage.ts'
import * as supply from './supply.ts'

/** Each is its own identifier. */
const named = (...names: string[]): Named[] => names.map((name) => ({ id: name, description: name }))
/**
 * No system symbol below is called after the bidet, which makes it the case without a match.
 */
const [tap, shower, bidet] = named('水龙头', '淋浴器', '净身盆')
const [drain, point] = named('地漏', '排水点')

test('a tap brings the system symbol that is called after it, showers first', () => {
  // Both lists hold a name with 淋浴器 in it, so the result shows which list is searched first.
  const systems = {
    showers: named('手持淋浴器', '淋浴器系统'),
    commonSystem: named('淋浴器阀', '洗衣机龙头系统', '水龙头系统'),
  }
  // The tap passes over 洗衣机龙头系统, which lacks the full name 水龙头. The bidet keeps what was chosen,
  // and a symbol without a description finds nothing.
  const cases: [plane: Named, chosen: string | undefined, expected: string | undefined][] = [
    [shower, undefined, '手持淋浴器'],
    [tap, '手持淋浴器', '水龙头系统'],
    [bidet, '水龙头系统', '水龙头系统'],
    [{ id: 'nameless' }, undefined, undefined],
  ]
  for (const [plane, chosen, expected] of cases)
    expect(supply.updateSystemSymbol(plane, systems, chosen), plane.id).toBe(expected)
  // Compared by identity: the list itself is handed back, not a copy.
  expect(supply.offeredSymbols(systems, '淋浴器系统')).toBe(systems.showers)
  expect(supply.offeredSymbols(systems, '水龙头系统')).toBe(systems.commonSystem)
})

test('a drain brings its own system symbol, a drainage point the fifth', () => {
  // 地漏系统 is third here and has to move to the front for the drain. Nothing contains 排水点, so the
  // order stays and the fifth is 排水口.
  const systems = named('P', 'S', '地漏系统', '清扫口系统', '排水口')
  const systemOf = (plane: Named, symbols = systems) =>
    drainage.updateSystemSymbol(plane, drainage.systemSymbolsOf(plane, symbols))
  expect(systemOf(drain)).toBe('地漏系统')
  expect(systemOf(point)).toBe('排水口')
  // With four symbols there is no fifth, and no other one is taken instead.
  expect(systemOf(point, systems.slice(0, 4))).toBeUndefined()
})

test('a panel opens with the symbols used last, as far as they are there', () => {
  const systems = named('P', '地漏系统', 'S')
  const symbols: AttachmentSymbols<Named> = {
    planes: [drain, point],
    // Marks a system symbol that was derived anew, to tell it from one that was kept.
    systemOf: ({ id }) => `of ${id}`,
    offered: () => systems,
  }
  const open = (symbolId: string, sysId?: string) => symbolsAtOpening(symbols, { symbolId, sysId })
  expect(open('排水点', 'S')).toEqual({ symbolId: '排水点', sysId: 'S' })
  expect(open('排水点', 'gone')).toEqual({ symbolId: '排水点', sysId: 'of 排水点' })
  // S is on offer, yet it is dropped, because the plane symbol it was chosen with is gone.
  expect(open('gone', 'S')).toEqual({ symbolId: '地漏', sysId: 'of 地漏' })
  expect(symbolsAtOpening({ ...symbols, planes: [] }, { symbolId: '' })).toBeUndefined()
})
