/*
 * Builds the symbols of what sits in or on water pipes, in four lists: valves, motor valves,
 * accessories and meters. The symbols are drawn about an origin on the axis of the pipe, largely
 * from the shapes shared in valves.ts. Both views get the very same four arrays, so a change to
 * one symbol shows in both folders.
 */
import { arc, circle, line, polyline, rectangle, text } from '../sample/records.ts'
import { box, type Pt } from '../sample/regions.ts'
import { type LibrarySymbol, symbolSet } from './symbolSet.ts'
import { body, drive, filled, flanges, halves, onPipe, spring, triangle, wheel } from './shapes/valves.ts'

/** These stand on the pipe, which runs on below them. */
const upright = (name: string, shapes: LibrarySymbol['shapes']) => onPipe(name, shapes, 0)
const letter = (sign: string, at: Pt) => text(at, 1.6, sign, { align: 'middle', edge: 2 })
/**
 * The stem ends where the circle begins: with the middle at y 2.6 and a radius of 1.2 it runs from
 * 0 to 1.4. It ignores at[0], so the dial has to stand at x 0 to meet it.
 */
const dial = (at: Pt, sign: string) => [line([0, 0], [0, at[1] - 1.2]), circle(at, 1.2), letter(sign, at)]
const dot = [filled(circle([0, 0], 0.4)), circle([0, 0], 0.4)]

/**
 * 止回阀 takes the pair of halves apart and fills just the second, so the order within halves decides
 * which side is filled.
 */
const valves: LibrarySymbol[] = [
  onPipe('闸阀', [...halves, line([0, -1], [0, 1])]),
  onPipe('截止阀', [...halves, ...dot]),
  onPipe('球阀', [...halves, circle([0, 0], 0.7)]),
  onPipe('蝶阀', [...flanges, line([-1.6, -0.8], [1.6, 0.8]), ...dot]),
  onPipe('止回阀', [halves[0], filled(halves[1]), halves[1]]),
  onPipe('平衡阀', [...halves, ...wheel, line([-0.8, 2.2], [0.8, 2.2])]),
  onPipe('减压阀', [body, triangle([2, 0], [-2, 1], [-2, -1])]),
  onPipe('安全阀', [...halves, spring]),
]
const motorValves: LibrarySymbol[] = [
  onPipe('电动二通阀', [...halves, ...drive]),
  onPipe('电动三通阀', [...halves, triangle([0, 0], [-1, -2], [1, -2]), ...drive]),
  onPipe('电动蝶阀', [...flanges, line([-1.6, -0.8], [1.6, 0.8]), ...drive]),
  onPipe('电磁阀', [...halves, line([0, 0], [0, 1.2]), rectangle(box(-0.7, 1.2, 0.7, 2.6))]),
]
/**
 * 变径 spans x -1 to 1 instead of -2 to 2, which is why it alone passes 1 to onPipe.
 */
const accessories: LibrarySymbol[] = [
  onPipe('Y型过滤器', [...flanges, line([-2, 0], [2, 0]), line([-0.6, 0], [1, -1.6]), line([0.6, -2], [1.4, -1.2])]),
  onPipe('软接头', [...flanges, arc([2, 0], [-2, 0], 2.5), arc([-2, 0], [2, 0], 2.5)]),
  onPipe('波纹补偿器', [
    ...flanges,
    polyline([
      [-2, 0],
      [-1.2, 0.8],
      [-0.4, -0.8],
      [0.4, 0.8],
      [1.2, -0.8],
      [2, 0],
    ]),
  ]),
  onPipe('变径', [triangle([1, 0], [-1, 1], [-1, -1])], 1),
  upright('自动排气阀', [line([0, 0], [0, 1.2]), rectangle(box(-0.8, 1.2, 0.8, 2.6)), line([0, 2.6], [0, 3.2])]),
  upright('固定支架', [line([-0.8, -0.8], [0.8, 0.8]), line([-0.8, 0.8], [0.8, -0.8])]),
]
/**
 * The first two stand above the pipe on a stem; the other two have their letter at the origin,
 * inside the body.
 */
const meters: LibrarySymbol[] = [
  upright('压力表', dial([0, 2.6], 'P')),
  upright('温度计', dial([0, 2.6], 'T')),
  onPipe('流量计', [body, letter('F', [0, 0])]),
  onPipe('能量表', [body, letter('E', [0, 0])]),
]

/**
 * Begins all eight paths, two views times four lists, such as 水管阀件/平面阀门.
 */
const FOLDER = '水管阀件'

/** In plans and in diagrams they look the same. */
export default symbolSet({
  major: 'hvac',
  folders: Object.fromEntries(
    ['平面', '系统'].flatMap((view) => [
      [`${FOLDER}/${view}阀门`, valves],
      [`${FOLDER}/${view}电动阀门`, motorValves],
      [`${FOLDER}/${view}附件`, accessories],
      [`${FOLDER}/${view}仪表`, meters],
    ]),
  ),
})
