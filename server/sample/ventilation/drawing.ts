/*
 * Describes the ventilation sample: a plan of the ground floor with an air handling unit beside
 * it, and a sheet with notes, a legend and a table of the unit's sections. The plan is drawn in
 * code as a base with two titles, while `plan.json` is handed over beside it. Legend entries get
 * their layers and symbols from small helpers, so they are tied to the names used for ducts and in
 * the library.
 */
import { symbolIdOf } from '../../library/systemLibrary.ts'
import { drawTitle } from '../architecture/parts/axesAndLevels.ts'
import { drawBase } from '../house/base.ts'
import { disciplineSample } from '../house/disciplineSample.ts'
import { besidePlan } from '../house/disciplineSheet.ts'
import type { Pen } from '../pen.ts'
import { table } from '../tables.ts'
import plan from './plan.json'

/** On which `scripts/samplePlans/ventilation/` draws. */
export function drawPlan(pen: Pen, drawingId: string): void {
  // Rooms are addressed by their names here, so a key has to be spelt as the base spells it. The
  // two spreads merely group the entries into one object.
  drawBase(pen, drawingId, {
    namesAt: {
      ...{ 'Living room': [3450, 800], Kitchen: [11_500, 2700], Bedroom: [3300, 8350] },
      ...{ Hall: [5700, 7500], Bath: [8150, 8000], Study: [11_250, 8450] },
    },
  })
  drawTitle(pen, [2700, -3300], ['Ground floor: ventilation', 5402, 0], 'traditional')
  drawTitle(pen, [16_000, 4300], ['Air handling unit', 3649, 102], 'traditional')
}

/** Layers as the setting of ducts names them. */
const ducts = (system: string, part = '') => (part ? `DUCT-${system}-${part}` : `DUCT-${system}管`)
/**
 * Path and name are keys of the library and not texts to be shown, so they stay as they are when
 * the legend's wording changes.
 */
const symbol = (path: string, name: string) => symbolIdOf('hvac', path, name)

/**
 * The sections differ only in their names. Each row has its entries in the order of the three
 * columns below.
 */
const sections = ['Mixing', 'Filter', 'Cooling', 'Heating'].map((name) => [name, '425', '800 × 500'])
/**
 * The same sum as in `table`: 9 + 7 for title and headings and 6 for each section, here 40. The
 * table's position is raised by it, so its lower edge stays at `besidePlan` when sections are
 * added.
 */
const HEIGHT = 16 + 6 * sections.length

/**
 * Without a part, a legend entry takes the layer of the ducts themselves, such as `DUCT-送风管`. With
 * one it takes that of the fitting, such as `DUCT-送风-阀门`, and also brings a symbol with its scale.
 */
export default disciplineSample({
  key: 'ventilation',
  name: 'Sample ventilation',
  shown: {
    en: ['Ventilation', 'Ducts, vents, an air handling unit'],
    cn: ['通风', '风管、风口、空调机组'],
    tw: ['通風', '風管、風口、空調機組'],
    ru: ['Вентиляция', 'Воздуховоды, решётки, приток'],
  },
  drawPlan,
  plan,
  sheet: {
    name: 'Ventilation',
    title: 'Ventilation',
    number: 'M-101',
    center: [9500, 4000],
    notes: [
      'Beside a duct stand its width and height in millimeters, and the height of its lower edge in meters.',
      'Beside a vent stand its size and the air that passes it in an hour.',
      'All ducts run under the ceiling of the ground floor, with their middle at +2.750.',
      'The air of the bath goes out through the north wall.',
      'Each branch is set to its volume with its damper.',
    ],
    legend: [
      { name: 'Supply air', layer: ducts('送风') },
      { name: 'Fresh air', layer: ducts('新风') },
      { name: 'Exhaust air', layer: ducts('排风') },
      { name: 'Damper', layer: ducts('送风', '阀门'), symbolId: symbol('布置阀门', '风量调节阀'), scale: 0.008 },
      {
        ...{ name: 'Ceiling diffuser', layer: ducts('送风', '方形风口'), scale: 0.006 },
        symbolId: symbol('布置风口/方形风口', '方形散流器'),
      },
      {
        ...{ name: 'Exhaust grille', layer: ducts('排风', '方形风口'), scale: 0.006 },
        symbolId: symbol('布置风口/方形风口', '方形回风口'),
      },
    ],
    tables: [
      table([besidePlan[0], besidePlan[1] + HEIGHT], {
        ...{ title: 'Air handling unit, 900 m³/h', ratio: 1, rows: sections },
        columns: [
          { title: 'Section', width: 32 },
          { title: 'Length', width: 22 },
          { title: 'Width × height', width: 32 },
        ],
      }),
    ],
  },
})
