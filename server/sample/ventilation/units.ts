/*
 * Makes the entries for the devices at the ends of the runs: an air handling unit in two views,
 * and the two units of a split system. Each function takes the point where a duct or pipe arrives
 * and shifts the position so that the right side of the device meets it. None of the entries has a
 * name, so others cannot link to them.
 */
import { symbolIdOf } from '../../library/systemLibrary.ts'
import { object } from '../architecture/objects.ts'
import { point } from '../records.ts'
import type { Pt } from '../regions.ts'
import { layerOf } from './airSystem.ts'
import type { Linked } from './linked.ts'

// ----- air handling unit -----

const [WIDTH, HEIGHT] = [1600, 1500]
const sections = [
  ['混合段', 'Mixing section', 1000],
  ['初效过滤段', 'Coarse filter', 1700],
  ['表冷段', 'Cooling coil', 1000],
  ['加热段', 'Heating coil', 1000],
] as const
/**
 * Both views share this data. The symbol is found by the section's Chinese name, which is used in
 * the path too.
 */
const symbolData = sections.map(([symbol, name, length], i) => ({
  ...{ name, length, width: WIDTH, height: HEIGHT, isTurnPoint: false, number: i + 1 },
  symbolId: symbolIdOf('hvac', `空气机组/组合式空调机组/${symbol}`, symbol),
}))
const total = sections.reduce((sum, [, , length]) => sum + length, 0)

/** From above with its outlet at a point, and below that from the side. */
export function airUnit([x, y]: Pt): Linked[] {
  const view = (isSide: boolean, at: Pt): Linked => ({
    layer: layerOf('设备'),
    shape: () => {
      const look = { style: '2', showSize: !isSide, showDescription: false, descriptionInformation: '' }
      const params = { elevation: isSide, topview: !isSide, ...look }
      return object('airUnit', { symbolData, params, isMirror: false }, { position: point(at) })
    },
  })
  // The sections add up to 4700, so an outlet at (−3600, 0) puts the left end at −8300. Half the
  // width down, at y = −800, the outlet comes to the middle of the right end. The side view lies
  // 3500 lower.
  const left = x - total
  return [view(false, [left, y - WIDTH / 2]), view(true, [left, y - WIDTH / 2 - 3500])]
}

// ----- units of a split system -----

const unit = (type: string, symbol: [folder: string, name: string], at: Pt, props: object): Linked => ({
  layer: 'PIPE-冷媒管-设备',
  shape: () => object(type, props, { position: point(at), symbolId: symbolIdOf('hvac', ...symbol) }),
})

/** Its right side is at the point. */
export const outdoorUnit = ([x, y]: Pt): Linked =>
  unit('outdoorUnit', ['多联机/室外机', '顶出风室外机'], [x - 495, y], {
    ...{ unitName: '', type: 'VO-224', coldEquivalent: 22.4, elevation: 0 },
  })

/** Its upper side is at the point. */
export function indoorUnit([x, y]: Pt): Linked {
  const unitName = '四面出风室内机'
  return unit('indoorUnit', ['多联机/室内机', unitName], [x, y - 420], {
    ...{ unitName, type: 'VC-56', coldEquivalent: 5.6, elevation: 2.6 },
  })
}
