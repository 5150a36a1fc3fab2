/*
 * Draws the structural work of a sample house as six steps that the default export hands over in
 * order: columns, beams, their labels, chains of dimensions and three sections with reinforcement.
 * Places are worked out from the tables of axes, columns, beams and details, so the objects and
 * the texts beside them share one source. Most steps read just these tables and the settings of
 * the drawing. The step for dimensions also looks up the columns that the first step has stored,
 * so it has to come later.
 */
import { nameInMeasured } from '#commands/dimension/measured.ts'
import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { lerp } from '#geometry/base/vec.ts'
import { itemsThrough } from '#geometry/polyline/items.ts'
import { beamLayer } from '#plugins/structure/commands/beams/beamLayer.ts'
import { outlineDimensions } from '#plugins/structure/commands/bars/outlineDimensions.ts'
import {
  barCenter,
  buildStructureClass,
  makeMuscleCamp,
  type PolylineShape,
  polylineShape,
} from '#plugins/structure/commands/bars/rebar.ts'
import { lookOf, styleIn } from '#plugins/structure/commands/dimensions/look.ts'
import { sectionOutline } from '#plugins/structure/commands/tables/fullFloor/pillarTable.ts'
import { BeamLineTypeEnum, BeamTypeEnum, LayerFuncEnum, StructureObjectNameEnum } from '#plugins/structure/names.ts'
import { findLayerIdByFunction } from '#plugins/structure/settings/layers.ts'
import { defineWallPillarSetting } from '#plugins/structure/settings/defaults.ts'
import { type Drawn, queueDrawn, textRecord } from '#plugins/structure/shared/drawn.ts'
import { drawPlan } from '#server/sample/structure/drawing.ts'
import { at, type Draw } from '../step.ts'

type Pt = readonly [x: number, y: number]
/**
 * A length on paper times this is a length in the drawing: letters of 3 become 150 high. The
 * details have a ratio of their own, 10.
 */
const RATIO = 50
const SIDE = 300
/** Half of an outer wall. */
const FACE = 120

/**
 * These are axes, not faces: the outer faces lie FACE beyond the first and the last, at -120 and
 * 12720. Shifts are chosen by equality with these values, so a place must use the constants
 * themselves.
 */
const [west, second, third, fourth, east] = [0, 4200, 7200, 9600, 12_600]
const [south, hall, rooms, north] = [0, 4500, 6000, 9000]

// ----- columns -----

/** Those of the facades are flush with their outer face. */
const inwards = (value: number, [least, greatest]: readonly [number, number]) =>
  value === least ? SIDE / 2 - FACE : value === greatest ? FACE - SIDE / 2 : 0
/**
 * The south row has columns on three axes, the other three rows on all five: 18 in all.
 */
const crossings: readonly Pt[] = [
  ...[west, third, east].map((x): Pt => [x, south]),
  ...[hall, rooms, north].flatMap((y) => [west, second, third, fourth, east].map((x): Pt => [x, y])),
]
const columns = crossings.map(([x, y]) => {
  // On the west axis the shift is 150 - 120 = 30, so a column centred at x = 30 has its outer face
  // at -120, level with the wall. On the east axis it is -30, and on inner axes 0.
  const [dx, dy] = [inwards(x, [west, east]), inwards(y, [south, north])]
  // A shift in either direction means that the column stands at a facade. That makes 12 of KZ1 and
  // leaves the 6 inner ones as KZ2.
  return { place: [x + dx, y + dy] as Pt, number: dx || dy ? 'KZ1' : 'KZ2' }
})

/**
 * The exact place is stored as the position, because the dimensions later find each column by
 * comparing both coordinates for equality.
 */
const drawColumns: Draw = (t) => {
  const { drawing } = t
  for (const { place } of columns)
    t.newEntity('pillar', {
      ...{ ...newEntityAttrs(drawing), layerId: findLayerIdByFunction(LayerFuncEnum.PILLAR, drawing, t) },
      hatchLayerId: findLayerIdByFunction(LayerFuncEnum.COLU_HATCH, drawing, t),
      ...{ type: 'standard', shape: 'rect', horizontalSpace: SIDE, verticalSpace: SIDE, height: 3000, usage: 'arch' },
      ...{ material: '钢筋砼', hatchVisible: true, patternName: 'SOLID', drawingRatio: RATIO, wallIds: [] },
      ...{ position: at(place), rotate: 0 },
    })
}

/** On a line that leads up from the corner of each column. */
const numberColumns: Draw = (t) => {
  const records = columns.flatMap(({ place: [x, y], number }): Drawn[] => {
    const corner = { x: x + SIDE / 2, y: y + SIDE / 2 }
    // Offsets from the upper right corner: a slanted stroke to (150, 150), then a level one to
    // 570. The number starts 20 past the bend and 30 above the level stroke.
    const through = [
      [0, 0],
      [150, 150],
      [570, 150],
    ].map(([dx, dy]) => ({ x: corner.x + dx, y: corner.y + dy }))
    return [
      polylineShape(itemsThrough(through), false, LayerFuncEnum.PUB_TEXT),
      textRecord(t.drawing, number, {
        ...{ position: { x: corner.x + 170, y: corner.y + 180 }, fontSize: 3 * RATIO, layer: LayerFuncEnum.PUB_TEXT },
      }),
    ]
  })
  queueDrawn(t, records)
}

// ----- beams -----

interface Beam {
  number: string
  /**
   * Both ends must share x or y, since labels know just upright and level beams.
   */
  from: Pt
  to: Pt
  width: number
  isSecondary?: boolean
  /** Where it is told of, along it. */
  labels: readonly number[]
}
/**
 * The labels are coordinates in the drawing, not distances from the start: 7500 on a beam from y =
 * 4500 to 9000 lies midway between the axes 6000 and 9000.
 */
const main = (number: string, from: Pt, to: Pt, ...labels: number[]): Beam => ({ number, from, to, width: 240, labels })

const beams: readonly Beam[] = [
  main('KL1', [west, south], [east, south], 2100, 9900),
  main('KL1', [west, hall], [east, hall], 2100, 5700, 11_100),
  main('KL2', [west, rooms], [east, rooms], 2100, 11_100),
  main('KL2', [west, north], [east, north], 2100, 5700, 11_100),
  main('KL1', [west, south], [west, north], 2250, 7500),
  main('KL2', [second, hall], [second, north], 7500),
  main('KL1', [third, south], [third, north], 2250, 7500),
  main('KL2', [fourth, hall], [fourth, north], 7500),
  main('KL1', [east, south], [east, north], 2250, 7500),
  { number: 'L1', from: [second, south], to: [second, hall], width: 200, isSecondary: true, labels: [2250] },
]
/**
 * Every number among the beams needs an entry, or its label would read "undefined". The widths
 * here are text, so a changed beam width has to be changed here too.
 */
const sizes: Readonly<Record<string, string>> = { KL1: '240×500', KL2: '240×400', L1: '200×400' }

const drawBeams: Draw = (t) => {
  const { drawing } = t
  for (const { from, to, width, isSecondary } of beams) {
    const type = isSecondary ? BeamTypeEnum.Sec : BeamTypeEnum.Main
    // The same values choose the layer and go into the beam, so that the two agree.
    const look = { width, type, beamLineType: BeamLineTypeEnum.dashed }
    t.newEntity(StructureObjectNameEnum.Beam, {
      ...{ ...newEntityAttrs(drawing), layerId: findLayerIdByFunction(beamLayer(look), drawing, t) },
      ...{ lineTypeScale: 20, customedProps: { ...look, start: at(from), end: at(to) } },
    })
  }
}
/** Above them as one reads it. */
const labelBeams: Draw = (t) => {
  const records = beams.flatMap(({ number, from, to, width, labels }) =>
    labels.map((along) => {
      const isUpright = from[0] === to[0]
      // Measured from the axis, so the gap to the edge stays 40: a beam 240 wide has its label 160
      // away, one 200 wide 140.
      const away = width / 2 + 40
      return textRecord(t.drawing, `${number} ${sizes[number]}`, {
        ...{ position: isUpright ? at([from[0] - away, along]) : at([along, from[1] + away]) },
        ...{ rotate: isUpright ? 90 : 0, alignment: 'middle', fontSize: 2.5 * RATIO, layer: LayerFuncEnum.PUB_TEXT },
      })
    }),
  )
  queueDrawn(t, records)
}

// ----- dimensions of the columns -----

/** On paper, from the facade. */
const AWAY = 14

/**
 * Takes the outermost row by a limit one SIDE past the axis before it: x above 9900 gives the four
 * columns of the east facade, y above 6300 the five of the north.
 */
const columnsAlong = (isUpright: boolean) =>
  columns.filter(({ place }) => (isUpright ? place[0] > fourth + SIDE : place[1] > rooms + SIDE))

const measure: Draw = (t) => {
  const { drawing } = t
  const pillars = drawing.getModelsByTypeName('pillar') as DbEntity[]
  for (const isUpright of [false, true]) {
    // A chain needs its points in order along the facade. The filter has made a new array, so
    // sorting leaves the table of columns as it was.
    const row = columnsAlong(isUpright).sort((a, b) => a.place[isUpright ? 1 : 0] - b.place[isUpright ? 1 : 0])
    const points = row.flatMap(({ place }) => {
      const its = pillars.find(({ attrs: { position } }) => position.x === place[0] && position.y === place[1])
      if (!its) throw new Error(`There is no column at ${place}`)
      const half = SIDE / 2
      // Both edges of a column on its outer face. On the north facade the points begin at x =
      // -120, 180, 4050, 4350, so widths of 300 take turns with gaps such as 3870.
      return [-half, half].map((side) => ({
        point: at(isUpright ? [place[0] + half, place[1] + side] : [place[0] + side, place[1] + half]),
        its,
      }))
    })
    const away = AWAY * RATIO
    const { dimensionInfo } = lookOf(drawing, '', RATIO, 3 * RATIO)
    const alignedDimensions = points.slice(1).map(({ point, its }, i) => ({
      ...{ linePoint1: points[i].point, linePoint2: point, styleId: styleIn(t, undefined), dimensionInfo },
      dimLinePoint: { x: point.x + (isUpright ? away : 0), y: point.y + (isUpright ? 0 : away) },
      ...{ startTie: { on: [points[i].its.selId] }, endTie: { on: [its.selId] } },
    }))
    const chain = t.newEntity<DbEntity>('AxisNetDimension', {
      ...{ ...newEntityAttrs(drawing), layerId: findLayerIdByFunction(LayerFuncEnum.PUB_DIM, drawing, t) },
      customedProps: { drawingRatio: RATIO, dimensionEdition: 'arch', alignedDimensions },
    })
    // The chain must exist first. Each column is in this list twice, once for either edge.
    nameInMeasured(
      t,
      chain,
      points.map(({ its }) => its),
    )
  }
}

// ----- details -----

interface Detail {
  name: string
  /**
   * In real size, as the section is drawn; the ratio of the details only sets letters and the
   * offset of dimensions.
   */
  size: readonly [width: number, height: number]
  /** Between its bars. */
  spacing: number
  /** In the lowest row, where that has more than the others. */
  below?: number
  /**
   * Written by hand, not counted from the bars drawn: whoever changes the size, spacing or lowest
   * row must adapt these lines as well.
   */
  texts: readonly string[]
}
/** Of steel HRB400, as the fonts of structures have it. */
const BAR = '\uE532'
const details: readonly Detail[] = [
  { name: 'KZ1', size: [300, 300], spacing: 200, texts: ['300×300', `8${BAR}16`, `${BAR}8@100/200`] },
  { name: 'KZ2', size: [300, 300], spacing: 90, texts: ['300×300', `12${BAR}16`, `${BAR}8@100/200`] },
  {
    ...{ name: 'KL1', size: [240, 500], spacing: 250, below: 3 },
    texts: ['240×500', `2${BAR}18`, `2${BAR}12`, `3${BAR}20`, `${BAR}8@100/200`],
  },
]
/** The scale at which the sheet shows them, their first place, and from one to the next. */
const DETAIL = { ratio: 10, place: [16_350, 5600] as Pt, pitch: 1150 }

/** With more bars between those in the lower corners. */
function withRow(structures: readonly PolylineShape[], count: number, drawing: DbDrawing): PolylineShape[] {
  // Shapes without a bar centre drop out, and the two lowest centres are taken for the corners.
  // That holds only while no other bar lies in the lowest row; a count above 2 needs at least two
  // bars.
  const [from, to] = structures.flatMap((shape) => barCenter(shape) ?? []).sort((a, b) => a.y - b.y)
  // Shares the distance evenly: a count of 3 adds one bar at 1/2, a count of 4 two at 1/3 and 2/3,
  // and 2 adds none.
  const between = Array.from({ length: count - 2 }, (_, i) => lerp(from, to, (i + 1) / (count - 1)))
  return [...structures, ...between.map((point) => makeMuscleCamp(point, drawing))]
}

const drawDetails: Draw = (t) => {
  const { drawing } = t
  const { ratio, place, pitch } = DETAIL
  for (const [i, { name, size, spacing, below = 2, texts }] of details.entries()) {
    // Sections stand below one another, with centres at y = 5600, 4450 and 3300.
    const center = { x: place[0], y: place[1] - i * pitch }
    const [width, height] = size
    const { HTSZ } = defineWallPillarSetting
    const setting = {
      HTSZ: { ...HTSZ, protectionLayer: 25 },
      XJCS: { tendonMaxDis: spacing },
    }
    // Concrete as well, and no column of the plan to whoever counts those.
    const outline = { ...sectionOutline({ width, height }, center), layer: LayerFuncEnum.WALL_LINE }
    queueDrawn(t, [outline])
    const built = new buildStructureClass({ drawing }, undefined, setting).buildStructure(outline)
    const structures = withRow(built.structures, below, drawing)
    const dimensions = outlineDimensions(outline.dataArray, { ...HTSZ, sideD: 8 * ratio }, drawing)
    buildStructureClass.updateStructureLayerId({ structures, dimensions }, drawing, t)
    const text = (content: string, dx: number, dy: number, letters: number) =>
      textRecord(drawing, content, {
        ...{ position: { x: center.x + dx, y: center.y + dy }, fontSize: letters * ratio },
        layer: LayerFuncEnum.PUB_TEXT,
      })
    // The name stands 60 above the upper left corner. The lines start 150 right of the section and
    // go down by 60: for a height of 300 at 100, 40 and -20 from the centre.
    queueDrawn(t, [
      text(name, -width / 2, height / 2 + 60, 5),
      ...texts.map((content, line) => text(content, width / 2 + 150, height / 2 - 50 - 60 * line, 3.5)),
    ])
  }
}

/**
 * Each step is committed before the next one runs, which is how the dimensions can find the
 * columns in the drawing.
 */
export default {
  ratio: RATIO,
  base: drawPlan,
  steps: [drawColumns, drawBeams, numberColumns, labelBeams, measure, drawDetails],
}
