/*
 * Describes the water supply sample and hands it to `disciplineSample`: names, drawing function,
 * stored plan, and the sheet with its notes and legend. `drawPlan` is passed on and not called
 * here; it gets its pen and drawing from the caller. The legend builds layer names and symbol
 * identifiers with the small helpers below, so they follow one pattern.
 */
import { symbolIdOf } from '../../library/systemLibrary.ts'
import { drawTitle } from '../architecture/parts/axesAndLevels.ts'
import { drawBase } from '../house/base.ts'
import { disciplineSample } from '../house/disciplineSample.ts'
import type { Pen } from '../pen.ts'
import plan from './plan.json'

/** Layers as the pipeline setting names them. */
const pipes = (system: string, group = '管线') => `VWT-${system}-${group}`
const symbol = (path: string, name: string) => symbolIdOf('wsd', path, name)
/**
 * The start of a symbol path, completed with the kind of well where it is used.
 */
const wells = 'VWTSYS/室外/井'

/** On which `scripts/samplePlans/water/` draws. */
export function drawPlan(pen: Pen, drawingId: string): void {
  drawBase(pen, drawingId, {
    served: ['平面洁具', '平面厨具'],
    namesAt: { Hall: [11_000, 5350], Bath: [8950, 7700], Kitchen: [11_100, 2400] },
  })
  drawTitle(pen, [1300, -3300], ['Ground floor: water supply and drainage', 9078, 102], 'traditional')
  // This title and the next share their x, so the two diagrams stand one above the other.
  drawTitle(pen, [15_750, 4300], ['Hot and cold water', 4242, 0], 'traditional')
  drawTitle(pen, [15_750, -3300], ['Drainage', 2065, 102], 'traditional')
}

/**
 * Runs when the module is imported, and so do the symbol lookups in the legend. The first three
 * legend entries are pipes and have a layer alone: `pipes('给水')` gives `VWT-给水-管线`. Heights in the
 * notes are plain text, so they have to be changed by hand along with the plan.
 */
export default disciplineSample({
  key: 'water',
  name: 'Sample water supply',
  shown: {
    en: ['Water supply', 'Pipes, wells, a system diagram'],
    cn: ['给排水', '管道、检查井、系统图'],
    tw: ['給排水', '管道、檢查井、系統圖'],
    ru: ['Водоснабжение', 'Трубы, колодцы, схема системы'],
  },
  drawPlan,
  plan,
  sheet: {
    name: 'Water supply',
    title: 'Water and drainage',
    number: 'P-101',
    center: [9500, 4000],
    notes: [
      'Heights are in meters above the finished ground floor, sizes of pipes in millimeters.',
      'Cold water runs under the ceiling at +2.500, hot water above it at +2.800. Pipes lead down to the taps in the walls.',
      'Drains lie below the floor and fall towards the manholes as shown.',
      'Beside a manhole stand its number, the height of its lid, and that of its lowest pipe.',
      'Hot water pipes are insulated over their whole length.',
    ],
    legend: [
      { name: 'Cold water', layer: pipes('给水') },
      { name: 'Hot water', layer: pipes('热给水') },
      { name: 'Sewage', layer: pipes('污水') },
      { name: 'Gate valve', layer: pipes('给水', '阀门'), symbolId: symbol('VALVE', '闸阀') },
      { name: 'Tap', layer: pipes('给水', '设备'), symbolId: symbol('给水附件/平面', '水龙头') },
      { name: 'Water heater', layer: pipes('热给水', '设备'), symbolId: symbol('设备', '热水器'), scale: 0.01 },
      {
        name: 'Water meter',
        layer: pipes('给水', '井'),
        symbolId: symbol(`${wells}/圆形井`, '圆形水表井'),
        scale: 6,
      },
      { name: 'Outlet of a fixture', layer: pipes('污水', '设备'), symbolId: symbol('排水附件/平面', '排水点') },
      { name: 'Floor drain', layer: pipes('污水', '设备'), symbolId: symbol('排水附件/平面', '地漏') },
      { name: 'Manhole', layer: pipes('污水', '井'), symbolId: symbol(`${wells}/圆形井`, '圆形检查井'), scale: 6 },
    ],
  },
})
