/*
 * Builds a sample run of ventilation ducts as a list of `Linked` entries. The tables `ducts`,
 * `fittings` and `vents` hold the layout and refer to each other by name. `mouthOf` works out from
 * them where a fitting meets a duct, and its result feeds the fittings, their flanges and the
 * partner links of the ducts. Identifiers are not known while the list is built: `shape` receives
 * `idOf` later, so an entry may name another that stands further down. `ductRun` joins the parts,
 * and a name used in one part has to be supplied by another.
 */
import { symbolIdOf } from '../../library/systemLibrary.ts'
import { object, SCALE } from '../architecture/objects.ts'
import type { Pen } from '../pen.ts'
import { field, point, polyline } from '../records.ts'
import type { Pt } from '../regions.ts'
import { DUCTS, LEVEL, layerOf, SYSTEM } from './airSystem.ts'
import { FAN_REACH, fan } from './fan.ts'
import type { Linked } from './linked.ts'
import { airUnit } from './units.ts'

const [AXES, ENDS] = [layerOf('中心线'), layerOf('端线')]
/**
 * Color, then line type where it is not the default of `defineLayers`. The keys are the same
 * strings that are handed to `pen.id('layer', …)`, so a layer used below needs its entry here.
 */
export const ductLayers: Readonly<Record<string, [string, string?]>> = {
  ...Object.fromEntries(
    [DUCTS, ENDS, ...['风管', '法兰', '立管', '阀门', '设备', '方形风口'].map(layerOf)].map((name) => [name, ['4']]),
  ),
  [AXES]: ['4', 'CENTER'],
  [layerOf('标注')]: ['7'],
}
/** Of what is written at vents and dampers. */
export const LETTERS = '_VCH_DIM'
const LETTER_HEIGHT = 250

// ----- ducts -----

const sizes = {
  large: { width: 800, height: 320, airVolume: 6000 },
  middle: { width: 500, height: 250, airVolume: 3000 },
  small: { width: 400, height: 200, airVolume: 1500 },
}
/**
 * The ducts in the table run away from the air unit, from `from` to `to`. The two points must
 * differ, since `mouthOf` divides by the distance between them. With `hasLabel` the duct asks for
 * the identifier of an entry that `labels` makes under the same condition.
 */
interface Duct {
  from: Pt
  to: Pt
  size: keyof typeof sizes
  hasLabel?: boolean
}

/** Where one duct is led beside itself, in two arcs of 45 degrees. */
const bend = { from: [14_500, -2000] as Pt, aside: 800, stub: 50 }
/**
 * An arc of 45 degrees moves aside by radius × (1 − cos 45°), and two arcs share the 800, so each
 * has to give 400: 400 / 0.2929 ≈ 1365.7. `fall` is what one arc covers lengthwise, about 965.7.
 */
const radius = bend.aside / 2 / (1 - Math.SQRT1_2)
const fall = radius * Math.SQRT1_2
const [bendX, bendY] = bend.from
/**
 * Both stubs and both arcs lie between the ends: 2 × (50 + 965.7) ≈ 2031.4, so the bend ends at
 * about (15300, −4031.4). The duct `beside` starts from this point and follows when `bend` is
 * changed.
 */
const bendEnd: Pt = [bendX + bend.aside, bendY - 2 * (bend.stub + fall)]

const ducts: Readonly<Record<string, Duct>> = {
  outlet: { from: [-3600, 0], to: [-2 * FAN_REACH, 0], size: 'large' },
  intake: { from: [0, 0], to: [800, 0], size: 'large' },
  first: { from: [1200, 0], to: [5550, 0], size: 'large', hasLabel: true },
  second: { from: [6500, 0], to: [9350, 0], size: 'large' },
  north: { from: [6000, 650], to: [6000, 4500], size: 'small' },
  south: { from: [6000, -650], to: [6000, -4500], size: 'small' },
  third: { from: [9650, 0], to: [14_000, 0], size: 'middle', hasLabel: true },
  branch: { from: [14_500, -550], to: bend.from, size: 'small' },
  beside: { from: bendEnd, to: [bendEnd[0], -7000], size: 'small' },
  fourth: { from: [15_000, 0], to: [17_450, 0], size: 'middle' },
  last: { from: [18_000, 550], to: [18_000, 4500], size: 'middle' },
}

/** The ducts of a fitting, in the order of its mouths. */
const fittings: Readonly<Record<string, { at: Pt; ducts: readonly string[] }>> = {
  fan: { at: [-FAN_REACH, 0], ducts: ['outlet', 'intake'] },
  ariValve: { at: [1000, 0], ducts: ['intake', 'first'] },
  airDuctFourWay: { at: [6000, 0], ducts: ['first', 'second', 'south', 'north'] },
  reducer: { at: [9500, 0], ducts: ['second', 'third'] },
  airDuctTee: { at: [14_500, 0], ducts: ['third', 'fourth', 'branch'] },
  zigZagBend: { at: [bendX + bend.aside / 2, bendY - bend.stub - fall], ducts: ['branch', 'beside'] },
  airDuctElbow: { at: [18_000, 0], ducts: ['fourth', 'last'] },
}

/**
 * The position in this list makes the name of a vent, see `ventName`. A point has to lie on the
 * duct named beside it by hand; nothing here computes or checks that.
 */
const vents: readonly [duct: string, at: Pt][] = [
  ['north', [6000, 2000]],
  ['north', [6000, 3900]],
  ['south', [6000, -2000]],
  ['south', [6000, -3900]],
  ['beside', [bendEnd[0], -5000]],
  ['beside', [bendEnd[0], -6500]],
  ['last', [18_000, 2600]],
]

const away = ([x1, y1]: Pt, [x2, y2]: Pt) => Math.hypot(x2 - x1, y2 - y1)

/** The end of a duct that lies in a fitting. */
function mouthOf(name: string, center: Pt) {
  const { from, to, size } = ducts[name]
  // The nearer end is the one in the fitting, so `from` and `to` need no fixed relation to it. For
  // `first` at the four-way piece (6000, 0) the end at 5550 wins over the start at 1200.
  const isStart = away(from, center) < away(to, center)
  const [at, far] = isStart ? [from, to] : [to, from]
  const { width, height } = sizes[size]
  // Unit vector from the mouth into the duct, away from the fitting.
  const way = [(far[0] - at[0]) / away(at, far), (far[1] - at[1]) / away(at, far)] as const
  // A positive distance goes to the left as seen from the fitting into the duct. For `first` at
  // the four-way piece `way` is (−1, 0), so `left` is (5550, −400) and `right` is (5550, 400).
  const beside = (distance: number) => point([at[0] - way[1] * distance, at[1] + way[0] * distance])
  return { name, end: isStart ? 'start' : 'end', at, width, height, right: beside(-width / 2), left: beside(width / 2) }
}

const ventName = (i: number) => `vent ${i}`
const labelName = (duct: string) => `label of ${duct}`

function ductObjects(pen: Pen): Linked[] {
  const lines = { midLineLayerId: pen.id('layer', AXES), endLineLayerId: pen.id('layer', ENDS) }
  return Object.entries(ducts).map(([name, { from, to, size, hasLabel }]) => ({
    name,
    layer: DUCTS,
    // A fitting that lists this duct becomes `startPartnerId` or `endPartnerId`, depending on the
    // end `mouthOf` finds there. `outlet` gets just `endPartnerId`, as no fitting holds its start.
    shape(idOf) {
      const partners = Object.entries(fittings)
        .filter(([, fitting]) => fitting.ducts.includes(name))
        .map(([type, { at }]) => [`${mouthOf(name, at).end}PartnerId`, idOf(type)])
      // The index has to be that of the whole `vents` list, because `ventObjects` names its
      // entries by it. That is why this is a `flatMap` and not a filter before a map: `south` gets
      // `vent 2` and `vent 3`.
      const devices = vents.flatMap(([duct], i) => (duct === name ? [idOf(ventName(i))] : []))
      const label = hasLabel ? idOf(labelName(name)) : undefined
      return object('airDuct', {
        ...{
          ...lines,
          ...sizes[size],
          lineType: SYSTEM,
          material: '钢板风道',
          airUnit: 'm^3/h',
          pressureLevel: '低中压',
        },
        ...{
          crossSectionType: 'rect',
          centerLineElevation: LEVEL,
          alignment: 'center',
          start: point(from),
          end: point(to),
        },
        ...{ ...Object.fromEntries(partners), connectIds: label ? [...devices, label] : devices },
        ...(label && { automaticDimensionId: label }),
      })
    },
  }))
}

// ----- what joins them -----

const styles: Readonly<Record<string, object>> = {
  airDuctFourWay: { style: 'radiusFour', type: 'radiusFour', currShape: 'rect', curvRadius: 1 },
  airDuctTee: { style: 'normal', type: 'rect', system: SYSTEM, isSingle: false },
  airDuctElbow: { style: '内外圆弧', type: 'rect', curvatureRadius: 1 },
}

function fittingObjects(pen: Pen): Linked[] {
  const [axes, ends] = [AXES, ENDS].map((name) => pen.id('layer', name))
  const lines = { midLineLayerId: axes, endLineLayerId: ends, systemType: SYSTEM }
  // The key of a fitting is at once its object type and its name for `idOf`. A second fitting of
  // the same type would therefore need a name of its own.
  return Object.entries(fittings).flatMap(([type, { at, ducts: names }]): Linked[] => {
    const mouths = names.map((name) => mouthOf(name, at))
    // One flange across each mouth. `port` is the index in the fitting's `ducts`, so reordering
    // that list renumbers the ports.
    const flanges = mouths.map(
      ({ right, left }, port): Linked => ({
        layer: layerOf('法兰'),
        shape: (idOf) =>
          object('flange', {
            extension: 25,
            heigth: 0,
            style: SYSTEM,
            start: right,
            end: left,
            fittingId: idOf(type),
            port,
          }),
      }),
    )
    if (type === 'fan') return [...fan(pen, at, mouths), ...flanges]
    if (type === 'ariValve') return [damper(pen, at, mouths), ...flanges]
    const shape: Linked['shape'] = (idOf) => {
      if (type === 'reducer') {
        // `mouthOf` looks outwards from the fitting, so the two mouths look in opposite directions
        // and their left sides are opposite too. The swap below brings them together: the left
        // points become (9350, −400) and (9650, −250). Without it the sides of the reducer would
        // cross.
        const [before, behind] = mouths.map(({ name, width, left, right }) => ({
          ...{ leftPoint: left, rightPoint: right, partnerID: idOf(name), section: 'rect', thickness: width },
        }))
        // Both are seen in the direction of the air.
        return object(type, {
          ...lines,
          endLines: [before, { ...behind, leftPoint: behind.rightPoint, rightPoint: behind.leftPoint }],
        })
      }
      // The points are the start, the end of the first stub, the middle where the arcs meet, the
      // beginning of the last stub, and the end. The centers lie one radius to the right of the
      // first stub and one to the left of the last, so both are about 1365.7 away from the middle.
      if (type === 'zigZagBend') {
        const [x, y] = bendEnd
        return object(type, {
          ...{
            midLayerId: axes,
            endLayerId: ends,
            systemType: SYSTEM,
            crossSectionType: 'rect',
            style: '双弧',
            angle: 45,
          },
          points: [bend.from, [bendX, bendY - bend.stub] as Pt, at, [x, y + bend.stub] as Pt, bendEnd].map(point),
          centers: [point([bendX + radius, bendY - bend.stub]), point([x - radius, y + bend.stub])],
          ...{ diameter: mouths[0].width, partnerIds: names.map(idOf) },
        })
      }
      const endPoints = mouths.map(({ name, at: end, width, height }) => ({
        ...{ id: idOf(name), width, point: point(end), thickness: height },
      }))
      return object(type, { ...lines, ...styles[type], position: point(at), endPoints })
    }
    return [{ name: type, layer: layerOf('风管'), shape }, ...flanges]
  })
}

/**
 * Fills the gap between two ducts, here from 800 to 1200, which gives a length of 400 and a scale
 * of 0.8 both ways. Width and height come from the first mouth, and the walls are drawn at a
 * constant y, so it suits two ducts of one size that run along x.
 */
function damper(pen: Pen, at: Pt, mouths: readonly ReturnType<typeof mouthOf>[]): Linked {
  const [before, behind] = mouths
  const { width, height } = before
  const length = away(before.at, behind.at)
  const wall = (y: number) =>
    polyline(
      [before.at, behind.at].map(([x]) => [x, y] as const),
      { width: 35, visibility: false },
    )
  const [upper, lower] = [at[1] + width / 2, at[1] - width / 2]
  const name = '风量调节阀'
  return {
    name: 'ariValve',
    layer: layerOf('阀门'),
    shape: (idOf) =>
      object(
        'ariValve',
        {
          ...{ system: SYSTEM, name, length, width, height, elevation: LEVEL, airDuctWithSideLine: false },
          ...{ code: '', isCode: false, ends: mouths.map((mouth) => ({ airDuctId: idOf(mouth.name) })) },
        },
        { position: point(at), sx: length / 500, sy: width / 1000, symbolId: symbolIdOf('hvac', '布置阀门', name) },
      ),
    inner: [
      field('code', [at[0] + length, upper], LETTER_HEIGHT, {
        ...{ format: '', isVisible: false, direction: 0, textStyleId: pen.id('textStyle', LETTERS) },
      }),
      ...[upper, lower].map((y) => ({ ...wall(y), layerId: pen.id('layer', DUCTS) })),
    ],
  }
}

// ----- what belongs to one -----

function ventObjects(pen: Pen): Linked[] {
  const size = 300
  const distance = 150
  const volume = 750
  const symbolId = symbolIdOf('hvac', '布置风口/方形风口', '方形散流器')
  const look = { edge: 2, direction: 0, isVisible: true, textStyleId: pen.id('textStyle', LETTERS) } as const
  // The two texts start 300 to the right of the center, half the vent plus the distance, and lie
  // 212.5 above and below it. Two vents of 750 add up to the `airVolume` of a small duct.
  return vents.map(([duct, at], i) => {
    const text = (name: string, format: string, up: number) =>
      field(name, [at[0] + size / 2 + distance, at[1] + up * LETTER_HEIGHT], LETTER_HEIGHT, { ...look, format })
    // For the wind speed below, m³/h over mm² becomes m/s, rounded to two decimals: 750 / 0.36 /
    // 90000 × 10⁴ ≈ 231.48, rounded 231, divided by 100 gives 2.31.
    const props = {
      ...{
        system: SYSTEM,
        parent: '方形风口',
        length: size,
        width: size,
        height: 100,
        isCircle: false,
        withText: true,
      },
      ...{ textPosition: 'right', textDistance: distance, ventAirVolume: volume, areaCoefficient: 1 },
      throatWindSpeed: Math.round((volume / 0.36 / size ** 2) * 1e4) / 100,
    }
    return {
      ...{ name: ventName(i), layer: layerOf('方形风口') },
      shape: (idOf) =>
        object(
          'vent',
          { ...props, airDuctId: idOf(duct) },
          { position: point(at), sx: size / 1000, sy: size / 1000, symbolId },
        ),
      inner: [text('size', `${size}×${size}`, 0.85), text('volume', `${volume}m³/h`, -0.85)],
    }
  })
}

/**
 * The height in the text is that of the underside: half the duct's height, turned from millimeters
 * into meters, is taken off `LEVEL`, which is 0.16 for a height of 320. The label belongs to the
 * middle of the duct and is offset by half its width plus 250.
 */
const labels = (): Linked[] =>
  Object.entries(ducts).flatMap(([name, { from, to, size, hasLabel }]) => {
    if (!hasLabel) return []
    const { width, height } = sizes[size]
    const props = {
      ...{ type: 'text', text: `${width}×${height} BL+${(LEVEL - height / 2000).toFixed(2)}`, textHeight: 3, gap: 1 },
      ...{ drawingRatio: SCALE, arrowStyle: 'arrow', arrowSize: 2, showHeight: true, showAirVolume: false },
      ...{ showSystem: false, layout: 0, side: 1, offset: { x: 0, y: width / 2 + 250 } },
    }
    const position = point([(from[0] + to[0]) / 2, (from[1] + to[1]) / 2])
    return {
      ...{ name: labelName(name), layer: layerOf('标注') },
      shape: (idOf) => object('customAirDuctDimension', { ...props, airDuctId: idOf(name) }, { position }),
    }
  })

/** Where the last duct ends one goes up. */
function upright(pen: Pen): Linked[] {
  const { width, height } = sizes.middle
  const margin = 25
  // The border goes 25 beyond the duct on all sides, 550 × 300 around 500 × 250. Its corners are
  // relative to `place`.
  const [x, y] = [width / 2 + margin, height / 2 + margin]
  const corners: readonly Pt[] = [
    [-x, y],
    [x, y],
    [x, -y],
    [-x, -y],
  ]
  const [endX, endY] = ducts.last.to
  // Half the height further on, the edge of the upright duct touches the end of `last`: its center
  // is at y = 4625 and its edge at 4500.
  const place = { position: point([endX, endY + height / 2]) }
  const entityProps = { lineType: SYSTEM, crossSectionType: 'rect', width, height }
  const endLineLayerId = pen.id('layer', ENDS)
  const border = { type: 'rect', radius: x, points: corners.map(point), lineType: SYSTEM }
  return [
    {
      layer: layerOf('立管'),
      shape: (idOf) => {
        const links = { airDuctId: idOf('last'), flangeId: idOf('border') }
        return object('standAirDuct', { entityProps, endLineLayerId, ...links }, place)
      },
    },
    { name: 'border', layer: layerOf('法兰'), shape: () => object('standDuctBorder', border, place) },
  ]
}

/**
 * Names must be unique in the joined list, as `drawLinked` keeps one index per name. Ducts ask for
 * their vents and labels, so leaving out one of those parts makes `idOf` throw.
 */
export const ductRun = (pen: Pen): Linked[] => [
  ...ductObjects(pen),
  ...fittingObjects(pen),
  ...upright(pen),
  ...airUnit(ducts.outlet.from),
  ...ventObjects(pen),
  ...labels(),
]
