import { highLightColor } from '../../model/colors.ts'
import { BaseJig } from '../../viewer/frame/baseJig.ts'

export interface Difference {
  id: string
  name: string
}

export interface Differences {
  leftName: string
  rightName: string
  left: Difference[]
  right: Difference[]
  /** Whether the models share nothing at all, or everything. */
  all: 'same' | 'different' | undefined
  active?: string
}

/** Lists the parts that only one of two models has, and shows where they are. */
export class CheckDifferencesJig extends BaseJig {
  private active?: string

  override prepare(): void {
    this.light(this.active)
  }

  override getAttr(): Partial<Differences> {
    const { host, structureStore } = this.view
    const { leftName, rightName, sides } = host.compare ?? {}
    if (!sides) return {}
    const listed = (ids: readonly string[]) =>
      ids.map((id) => ({ id, name: structureStore.getTreeNodeMap.get(id)?.name ?? id }))
    const [left, right] = [listed(sides.left.diff), listed(sides.right.diff)]
    const isSame = !left.length && !right.length
    const isDifferent = !sides.left.same.length && !sides.right.same.length
    return {
      leftName,
      rightName,
      left,
      right,
      all: isSame ? 'same' : isDifferent ? 'different' : undefined,
      active: this.active,
    }
  }

  /** Marks a part and brings it into the middle; the same one again puts it out. */
  override updateAttr({ active }: { active?: string }): void {
    this.light(active === this.active ? undefined : active)
    if (this.active) this.sceneView.fit(this.sceneView.boxOf(this.active), 0.4)
  }

  private light(id?: string): void {
    if (this.active) this.sceneView.lightPart(this.active)
    this.active = id
    if (id) this.sceneView.lightPart(id, highLightColor.click)
  }

  override clearJig(): void {
    if (this.active) this.sceneView.lightPart(this.active)
  }

  override destroyJig(): void {
    this.clearJig()
  }
}
