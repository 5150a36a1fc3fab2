/*
 * Checks the volumes of one septic tank and the upkeep of the list of buildings, where each call
 * returns a new list that the next one takes.
 */
import { expect, test } from 'vitest'
import { addTank, calculateTanks, deleteTank, modifyTank, type TankRow, tankVolumes } from './septicTank.ts'

const values = { m: 100, bf: 0.7, qw: 150, tw: 24, qn: 0.7, tn: 90, bx: 95, Ms: 0.8, bn: 90 }

// Sewage: 100 * 0.7 * 150 * 24 / 24000 = 10.5.
test('a tank holds the sewage of its hours and the sludge of its months', () => {
  expect(tankVolumes(values)).toEqual({ sewageVolume3: '10.500', sludgeVolume3: '2.117', totalVolume3: '12.617' })
})

test('buildings are numbered on behind the last one, and the row for all of them always stands at the end', () => {
  const names = (rows: readonly TankRow[]) => rows.map(({ buildingName }) => buildingName).join(' ')
  // Deleting the last building frees its number, while a gap in the middle is not filled: after 1#
  // and 3# comes 4#.
  let rows: TankRow[] = []
  for (let i = 0; i < 3; i++) rows = addTank(rows, values)
  expect(names(rows)).toBe('1# 2# 3# 合并')
  expect(names(addTank(deleteTank(rows, '3#'), values))).toBe('1# 2# 3# 合并')
  expect(names(addTank(deleteTank(rows, '2#'), values))).toBe('1# 3# 4# 合并')
  expect(names(deleteTank(rows, '合并'))).toBe('1# 2# 3# 合并')

  // The sum adds the rounded rows: 21 + 10.5 + 10.5 = 42 and 4.234 + 2.117 + 2.117 = 8.468.
  const [first, , , merged] = calculateTanks(modifyTank(rows, '1#', { ...values, m: 200 }))
  expect([first.m, first.sewageVolume3]).toEqual([200, '21.000'])
  expect([merged.sewageVolume3, merged.sludgeVolume3, merged.totalVolume3]).toEqual(['42.000', '8.468', '50.468'])
  // A change of a building sets a sum that was already worked out back to a dash.
  expect(modifyTank(calculateTanks(rows), '1#', values).at(-1)?.totalVolume3).toBe('-')
})
