/**
 * What rooms need, to be checked against the standard that holds where one builds: the illuminance in lux, and the
 * greatest power for it in watts per square metre, the one that must be kept and the one to aim at.
 */
export type Requirement = readonly [room: string, lux: number, current: number | '-', target: number | '-']

export const requirements: Readonly<Record<string, readonly Requirement[]>> = {
  办公: [
    ['普通办公室', 300, 9, 8],
    ['高档办公室', 500, 15, 13.5],
    ['会议室', 300, 9, 8],
    ['服务大厅', 300, 11, 10],
  ],
  住宅: [
    ['起居室', 100, 6, 5],
    ['卧室', 75, 6, 5],
    ['餐厅', 150, 6, 5],
    ['厨房', 100, 6, 5],
    ['卫生间', 100, 6, 5],
    ['车库', 30, 2, 1.8],
  ],
  商业: [
    ['一般商店', 300, 10, 9],
    ['高档商店', 500, 16, 14.5],
    ['一般超市', 300, 11, 10],
  ],
  教育: [
    ['教室', 300, 9, 8],
    ['实验室', 300, 9, 8],
    ['计算机教室', 500, 15, 13.5],
    ['学生宿舍', 150, 5, 4.5],
  ],
  医疗: [
    ['诊室', 300, 9, 8],
    ['化验室', 500, 15, 13.5],
    ['候诊室', 200, 6.5, 5.5],
    ['病房', 100, 5, 4.5],
  ],
  通用: [
    ['走廊', 100, 4, 3.5],
    ['楼梯间', 50, '-', '-'],
    ['公共卫生间', 75, 3.5, 3],
    ['控制室', 300, 9, 8],
    ['机房', 100, 4, 3.5],
    ['仓库', 100, 4, 3.5],
  ],
}
