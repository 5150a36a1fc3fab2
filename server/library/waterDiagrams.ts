/*
 * Puts together the symbols of water system diagrams, four folders of them under one major. Each
 * is a name and shapes around the origin, with neither ports nor an id, so recordOf in
 * systemLibrary.ts makes its identifier out of major, folder and name. Renaming a folder or a
 * symbol here therefore gives it another identifier.
 */
import { arc, circle, line, outline, rectangle, type Shape } from '../sample/records.ts'
import { box } from '../sample/regions.ts'
import { type LibrarySymbol, symbolSet } from './symbolSet.ts'

/** What stands on the pipes of system diagrams, in millimetres of paper. The pipe runs along the x axis. */
const symbol = (name: string, ...shapes: Shape[]): LibrarySymbol => ({ name, shapes })

const round = (radius: number) => circle([0, 0], radius)
/**
 * Two of the basins are this box, and the sloped one keeps its width of 6, so the ends of the
 * level at x = -3 and x = 3 meet the walls of all three.
 */
const tank = rectangle(box(-3, -2, 3, 2))
const level = line([-3, 0.8], [3, 0.8])

/**
 * The triangle in 水泵系统 touches its circle with all three corners: 1.5 · cos 120° = -0.75 and 1.5 ·
 * sin 120° ≈ 1.3.
 */
export default symbolSet({
  major: 'wsd',
  folders: {
    消防附件: [
      symbol('消火栓系统', rectangle(box(-1, -1, 1, 1)), line([-1, -1], [1, 1])),
      symbol(
        '水流指示器',
        round(1.2),
        line([-0.7, 0], [0.7, 0]),
        line([0.2, 0.4], [0.7, 0]),
        line([0.2, -0.4], [0.7, 0]),
      ),
      symbol('湿式报警阀', round(1.2), line([-1.2, 0], [1.2, 0]), line([0, 0], [0, 2]), round(0.4)),
      symbol(
        '水泵接合器',
        outline([
          [-1, -0.8],
          [1, 0],
          [-1, 0.8],
        ]),
        line([1, -0.8], [1, 0.8]),
      ),
    ],
    其它设备: [
      symbol(
        '水泵系统',
        round(1.5),
        outline([
          [1.5, 0],
          [-0.75, 1.3],
          [-0.75, -1.3],
        ]),
      ),
      symbol('压力表', line([0, 0], [0, 1.5]), circle([0, 2.5], 1), line([0, 2.5], [0.6, 3.1])),
      symbol('温度计', line([0, 0], [0, 3]), circle([0, 0.4], 0.4)),
      symbol(
        '水表系统',
        rectangle(box(-1.5, -0.8, 1.5, 0.8)),
        outline([
          [1, 0],
          [-0.6, 0.8],
          [-0.6, -0.8],
        ]),
      ),
    ],
    水处理设备: [
      symbol('过滤罐', rectangle(box(-1, -2, 1, 2)), line([-1, 0], [1, 0]), line([-1, 0.5], [1, -0.5])),
      symbol('软水器', rectangle(box(-1, -2, 1, 2)), circle([0, 0], 0.7)),
      symbol('紫外线消毒器', rectangle(box(-2, -0.7, 2, 0.7)), line([-1.5, 0], [1.5, 0])),
    ],
    水处理构筑: [
      symbol('清水池', tank, level),
      symbol(
        '沉淀池',
        outline([
          [-3, 2],
          [3, 2],
          [3, -0.5],
          [0, -2],
          [-3, -0.5],
        ]),
        level,
      ),
      symbol('调节池', tank, level, arc([-1, -1], [1, -1], 1)),
    ],
  },
})
