/** Words that are stored in the records of openings and in the parameters with which they were last inserted. */

export const doorWindowTypes = {
  door: 'door',
  window: 'window',
  hole: 'hole',
  /** With two unequal leaves. */
  mainDoor: 'mainDoor',
  /** With one leaf that stays shut. */
  openFan: 'openFan',
  trapezoidalWindow: 'trapezoidalWindow',
  rectangularBayWindow: 'rectangularBayWindow',
} as const

export const InsertMode = {
  FreeInsert: 'freeInsert',
  FullInsert: 'fullInsert',
  AxisInsert: 'AxisInsert',
  StackWidthInsert: 'StackWidthInsert',
  AxisEquallyInsert: 'axisEquallyInsert',
  WallEquallyInsert: 'wallEquallyInsert',
} as const

/** What the descriptions of library doors say of their kind. */
export const DOOR_CATEGORY_KEYWORDS = {
  Rotate: '转门',
  Rolling: '卷帘',
  Double: '双门',
  AirTight: '密闭',
  VerticalHinge: '平开门',
  AntiExplosion: '防爆',
  Spring: '弹簧',
  Elevator: '电梯',
  Folding: '折叠',
  PushPull: '推拉',
  ChildMother: '子母',
} as const

/** Doors without a leaf that swings out of the wall. */
export function isDoorWithinWall(description = ''): boolean {
  const { Rolling, PushPull, Elevator } = DOOR_CATEGORY_KEYWORDS
  return [Rolling, PushPull, Elevator].some((word) => description.includes(word))
}
