import type { ComparedSide } from '../host.ts'
import type { SceneView } from '../sceneView.ts'
import type { DisplaySetting } from '../viewerStore.ts'

export const ComparePartKey = { L_SAME: 'L_SAME', R_SAME: 'R_SAME', L_DIFF: 'L_DIFF', R_DIFF: 'R_DIFF' } as const
export type ComparePartKey = (typeof ComparePartKey)[keyof typeof ComparePartKey]

export type Comparison = 'same' | 'diff'
export type Order = 'l' | 'r'

export interface CheckChange {
  comparison: Comparison
  order: Order
  check: boolean
}

export interface ColorChange {
  comparison: Comparison
  order: Order
  color: string
}

/** How the parts of two models are told apart at first. */
export const colorMap: { readonly sameSetting: DisplaySetting; readonly diffSetting: DisplaySetting } = {
  sameSetting: { color1: '#B4BEC9', color2: '#B4BEC9', checkBox1: true, checkBox2: true },
  diffSetting: { color1: '#D97B29', color2: '#2F7FD0', checkBox1: true, checkBox2: true },
}

/** What both have is seen through, so that differences behind it show. */
const SHARED = 0.3

const keyOf = (comparison: Comparison, order: Order): ComparePartKey =>
  `${order === 'l' ? 'L' : 'R'}_${comparison === 'diff' ? 'DIFF' : 'SAME'}`

/** The parts of two models in four sets: what they share and what differs, of each. */
export class ComparedParts {
  readonly meshSolidMap: ReadonlyMap<ComparePartKey, readonly string[]>

  constructor(
    private readonly sceneView: SceneView,
    sides: { left: ComparedSide; right: ComparedSide },
  ) {
    const { left, right } = sides
    this.meshSolidMap = new Map([
      [ComparePartKey.L_SAME, left.same],
      [ComparePartKey.R_SAME, right.same],
      [ComparePartKey.L_DIFF, left.diff],
      [ComparePartKey.R_DIFF, right.diff],
    ])
  }

  getSolidIds(key: ComparePartKey): readonly string[] {
    return this.meshSolidMap.get(key) ?? []
  }

  idsOf({ comparison, order }: Pick<CheckChange, 'comparison' | 'order'>): readonly string[] {
    return this.getSolidIds(keyOf(comparison, order))
  }

  changeMeshColor({ color, ...set }: ColorChange): void {
    for (const id of this.idsOf(set)) this.sceneView.setBatchedMeshColor(id, color)
  }

  initMeshColor(sameSetting: DisplaySetting, diffSetting: DisplaySetting): void {
    for (const [comparison, { color1, color2 }] of [
      ['same', sameSetting],
      ['diff', diffSetting],
    ] as const) {
      this.changeMeshColor({ comparison, order: 'l', color: color1 })
      this.changeMeshColor({ comparison, order: 'r', color: color2 })
    }
  }

  /** The parts of the sets that are switched off. */
  switchedOff(sameSetting: DisplaySetting, diffSetting: DisplaySetting): string[] {
    const sets: [ComparePartKey, boolean][] = [
      [ComparePartKey.L_SAME, sameSetting.checkBox1],
      [ComparePartKey.R_SAME, sameSetting.checkBox2],
      [ComparePartKey.L_DIFF, diffSetting.checkBox1],
      [ComparePartKey.R_DIFF, diffSetting.checkBox2],
    ]
    return sets.flatMap(([key, isOn]) => (isOn ? [] : this.getSolidIds(key)))
  }

  /** Hides the sets that are switched off; what is on stays as the chosen display shows it. */
  initMeshVisible(sameSetting: DisplaySetting, diffSetting: DisplaySetting): void {
    for (const id of this.switchedOff(sameSetting, diffSetting)) this.sceneView.setBatchedMeshVisible(id, false)
  }

  /** On top of each other, what both have is seen through. */
  setShared(isClear: boolean): void {
    this.setSameAlpha(isClear ? SHARED : 1)
  }

  /** Where only edges are drawn, shared parts hide nothing. */
  setHLRAlpha(): void {
    this.setSameAlpha(0)
  }

  private setSameAlpha(alpha: number): void {
    for (const key of [ComparePartKey.L_SAME, ComparePartKey.R_SAME])
      for (const id of this.getSolidIds(key)) {
        this.sceneView.setBatchedMeshAlpha(id, alpha)
        this.sceneView.setBatchedLineAlpha(id, 1)
      }
  }
}
