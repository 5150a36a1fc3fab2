import { Vector3 } from 'three'
import type { ViewPlacement } from '../../viewer/host.ts'

export const ProjViewEnum = {
  FRONT: 'FRONT',
  BACK: 'BACK',
  TOP: 'TOP',
  BOTTOM: 'BOTTOM',
  RIGHT: 'RIGHT',
  LEFT: 'LEFT',
} as const
export type ProjViewEnum = (typeof ProjViewEnum)[keyof typeof ProjViewEnum]

export const ProjObjTypeEnum = { ALL_PROJ_OBJ: 'all', SEL_PROJ_OBJ: 'selected' } as const
export type ProjObjTypeEnum = (typeof ProjObjTypeEnum)[keyof typeof ProjObjTypeEnum]

export const ProjViewTypeEnum = { THREE_VIEWS: 'threeViews', FRONT: 'FRONT', TOP: 'TOP', LEFT: 'LEFT' } as const
export type ProjViewTypeEnum = (typeof ProjViewTypeEnum)[keyof typeof ProjViewTypeEnum]

/** Looks towards that side, with `vxDir` to the right. What is seen on the way to the back is the view from the front. */
const towards = (sight: [number, number, number], right: [number, number, number]): ViewPlacement => {
  const [loc, vDir, vxDir] = [[0, 0, 0], sight, right].map(([x, y, z]) => ({ x, y, z }))
  return { loc, vDir, vxDir }
}

export const ViewToAx2: Readonly<Record<ProjViewEnum, ViewPlacement>> = {
  BACK: towards([0, 1, 0], [1, 0, 0]),
  FRONT: towards([0, -1, 0], [-1, 0, 0]),
  RIGHT: towards([1, 0, 0], [0, -1, 0]),
  LEFT: towards([-1, 0, 0], [0, 1, 0]),
  BOTTOM: towards([0, 0, -1], [1, 0, 0]),
  TOP: towards([0, 0, 1], [1, 0, 0]),
}

export type ShownView = 'FRONT' | 'LEFT' | 'TOP'

interface Wall {
  /** Which element of the answer is its drawing. */
  answer: number
  sight: Vector3
  right: Vector3
}

const wall = (answer: number, side: ProjViewEnum): Wall => {
  const { vDir, vxDir } = ViewToAx2[side]
  return { answer, sight: new Vector3().copy(vDir as Vector3), right: new Vector3().copy(vxDir as Vector3) }
}

/** In this order they are asked for. */
export const placements = (['BACK', 'RIGHT', 'BOTTOM', 'FRONT'] as const).map((side) => ViewToAx2[side])

/** Each view stands behind the model as one sees it: on two walls and on the floor. */
export const shownViews: Readonly<Record<ShownView, Wall>> = {
  FRONT: wall(0, 'BACK'),
  LEFT: wall(1, 'RIGHT'),
  TOP: wall(2, 'BOTTOM'),
}
