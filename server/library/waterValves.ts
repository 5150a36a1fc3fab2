/*
 * Lists what sits on a pipe in three folders, each entry made by onPipe, which puts a port on
 * either side of the origin. The half length it takes decides where the ports lie; left out it is
 * 2, which fits body, halves and flanges. The upright ones pass 0, so both ports fall on the
 * origin with opposite angles. An entry with an id of its own keeps it when it is renamed or
 * moved, while the others get theirs from folder and name.
 */
import { arc, circle, line, polyline, rectangle, type Shape } from '../sample/records.ts'
import { box } from '../sample/regions.ts'
import { type LibrarySymbol, symbolSet } from './symbolSet.ts'
import { body, drive, filled, flanges, halves, onPipe, spring, triangle, wheel } from './shapes/valves.ts'

/** These stand on the pipe, which runs on below them. */
const upright = (name: string, id: string, shapes: readonly Shape[]) => onPipe(name, shapes, 0, id)

/**
 * halves[0] is the left triangle and halves[1] the right one, so 止回阀 fills the right. 水流指示器 passes
 * 1.2, the radius of its circle, which puts its ports on the rim. In 安全阀 both triangles and the
 * spring meet at (0, 1.2), so moving that point means changing all three, the spring in
 * shapes/valves.ts.
 */
const valves: LibrarySymbol[] = [
  onPipe('闸阀', [...halves, line([0, -1], [0, 1])]),
  onPipe('截止阀', [...halves, filled(circle([0, 0], 0.5)), circle([0, 0], 0.5)]),
  onPipe('手轮闸阀', [...halves, ...wheel]),
  onPipe('球阀', [...halves, circle([0, 0], 0.7)]),
  onPipe('蝶阀', [...flanges, line([-1.6, -0.8], [1.6, 0.8]), filled(circle([0, 0], 0.4)), circle([0, 0], 0.4)]),
  onPipe('止回阀', [halves[0], filled(halves[1]), halves[1]]),
  onPipe('减压阀', [body, triangle([2, 0], [-2, 1], [-2, -1])]),
  onPipe('倒流防止器', [body, triangle([0, 0], [-2, 1], [-2, -1]), triangle([2, 0], [0, 1], [0, -1])]),
  onPipe('水表', [body, filled(triangle([2, 0], [0, 1], [0, -1])), line([0, -1], [0, 1])]),
  onPipe(
    '水流指示器',
    [circle([0, 0], 1.2), line([-0.7, 0], [0.7, 0]), line([0.2, 0.4], [0.7, 0]), line([0.2, -0.4], [0.7, 0])],
    1.2,
  ),

  upright('压力表', '46c09891913bea1dfb0da06384e7e3f8', [
    line([0, 0], [0, 1.4]),
    circle([0, 2.6], 1.2),
    line([0, 2.6], [0.7, 3.3]),
  ]),
  upright('温度计', '0ab3dab8ed9eaa5b8a7224d86d5fefbb', [
    line([0, 0], [0, 1]),
    rectangle(box(-0.4, 1, 0.4, 4)),
    filled(circle([0, 1.5], 0.25)),
    line([0, 1.5], [0, 3.2]),
  ]),
  upright('自动排气阀', 'b0ffd5c49b792216b42ba175f39ad614', [
    line([0, 0], [0, 1.2]),
    arc([0.9, 1.2], [0, 2.1], 0.9),
    arc([0, 2.1], [-0.9, 1.2], 0.9),
    line([-0.9, 1.2], [0.9, 1.2]),
    line([0, 2.1], [0, 2.8]),
  ]),
  upright('安全阀', 'eee57e4d667720e3e7a559f7b4a64804', [
    triangle([0, 1.2], [-0.7, 0], [0.7, 0]),
    triangle([0, 1.2], [1.4, 0.5], [1.4, 1.9]),
    spring,
  ]),
  upright('真空破坏器', '8d60b282843c5afccb1a24c8642d339b', [
    line([0, 0], [0, 1.2]),
    triangle([0, 1.2], [-0.9, 2.6], [0.9, 2.6]),
    line([-1.1, 2.9], [1.1, 2.9]),
  ]),
  upright('水锤消除器', 'bdf1e1010c00efae59087916564fe1dd', [
    line([0, 0], [0, 1]),
    rectangle(box(-0.6, 1, 0.6, 3.2)),
    line([-0.6, 2.1], [0.6, 2.1]),
  ]),
  upright('压力开关', '8e2cc9e127d6b0206395f5e1ec28e636', [
    line([0, 0], [0, 1.2]),
    rectangle(box(-1, 1.2, 1, 3)),
    line([-0.5, 1.7], [0.5, 2.5]),
  ]),
  upright('泄水阀', '0ce687da220bdc5824dfd888614c4797', [
    line([0, 0], [0, -0.8]),
    triangle([0, -1.8], [-0.7, -0.8], [0.7, -0.8]),
    triangle([0, -1.8], [-0.7, -2.8], [0.7, -2.8]),
    line([0, -2.8], [0, -3.6]),
  ]),

  upright('固定支架', 'f3aaa754c0afdd06c5b143380666e969', [
    line([-0.8, -0.8], [0.8, 0.8]),
    line([-0.8, 0.8], [0.8, -0.8]),
  ]),
  upright('滑动支架', '6ea1cedbfa7ef4c3c4aa6351cfd6d70b', [line([-1, 0.5], [1, 0.5]), line([-1, -0.5], [1, -0.5])]),
  upright('压力传感器', 'debaa351a648da66d5730a45d8c697ee', [line([0, 0], [0, 1]), rectangle(box(-0.8, 1, 0.8, 2.6))]),
  upright('温度传感器', 'df2e5f6e81ef4a4ceef980a17bcbfba9', [line([0, 0], [0, 1]), circle([0, 1.8], 0.8)]),
  onPipe(
    '堵头',
    [line([0, -1], [0, 1]), line([0, 1], [0.6, 1]), line([0, -1], [0.6, -1])],
    0,
    '655347652575b2ccac8d1be46702b14c',
  ),
  onPipe(
    '波纹补偿器',
    [
      ...flanges,
      polyline([
        [-2, 0],
        [-1.5, 0.8],
        [-0.9, -0.8],
        [-0.3, 0.8],
        [0.3, -0.8],
        [0.9, 0.8],
        [1.5, -0.8],
        [2, 0],
      ]),
    ],
    2,
    '1f49669e8d355e7ce071daed612809ad',
  ),
]

/**
 * The stem in drive ends at 1.4, the lowest point of its circle (2.2 - 0.8). 电磁阀 has a stem of its
 * own up to 1.2, where its box begins.
 */
const electricValves: LibrarySymbol[] = [
  onPipe('电动闸阀', [...halves, ...drive]),
  onPipe('电动蝶阀', [...flanges, line([-1.6, -0.8], [1.6, 0.8]), ...drive]),
  onPipe('电磁阀', [...halves, line([0, 0], [0, 1.2]), rectangle(box(-0.7, 1.2, 0.7, 2.6))]),
]

/**
 * Some names here also stand among the valves. That works because the folder goes into the
 * identifier; within one folder, a second symbol of the same name without an id would stop
 * SystemLibrary with an error.
 */
const fittings: LibrarySymbol[] = [
  onPipe('Y型过滤器', [...flanges, line([-2, 0], [2, 0]), line([-0.6, 0], [1, -1.6]), line([0.6, -2], [1.4, -1.2])]),
  onPipe('软接头', [...flanges, arc([2, 0], [-2, 0], 2.5), arc([-2, 0], [2, 0], 2.5)]),
  onPipe('法兰', [line([-0.3, -1], [-0.3, 1]), line([0.3, -1], [0.3, 1])], 0.3),
  onPipe('异径管', [triangle([1, 0], [-1, 1], [-1, -1])], 1),
  onPipe('水表', [...flanges, triangle([1.2, 0], [-1, 1], [-1, -1])]),
  onPipe('压力表', [line([0, 0], [0, 1.5]), arc([-1, 2.5], [1, 2.5], 1), arc([1, 2.5], [-1, 2.5], 1)], 0.1),
  onPipe('温度计', [line([-0.3, 0], [-0.3, 3]), line([0.3, 0], [0.3, 3]), line([-0.3, 3], [0.3, 3])], 0.1),
]

/**
 * These keys are hashed into the identifiers of the entries that have no id.
 */
export default symbolSet({
  major: 'wsd',
  folders: { VALVE: valves, EVALVE: electricValves, 管道附件: fittings },
})
