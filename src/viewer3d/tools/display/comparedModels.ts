import { Box3, Matrix4, Quaternion, Vector3 } from 'three'
import { DISPLAYFUNCID } from '../../model/ids.ts'
import type { ComparedSide } from '../../viewer/host.ts'
import type { SceneView } from '../../viewer/sceneView.ts'

const { AUTOADJUST, DIFFERENCE1_2, DIFFERENCE2_1, DIFFERENCEINTERSECTION, SEPARATEDISPLAY } = DISPLAYFUNCID

/** Between two models that stand side by side, as a share of their widths. */
const GAP = 0.1

const all = ({ same, diff }: ComparedSide) => [...same, ...diff]

/** Two models in one view: how the second one stands to the first, and what of both is seen. */
export class ComparedModels {
  /** Turns a part of the second model as its counterpart stands, by the key of the part; sixteen numbers. */
  similarDirMatrixMap: Readonly<Record<string, readonly number[]>> = {}
  private dirMode?: string

  constructor(
    private readonly sceneView: SceneView,
    private readonly left: ComparedSide,
    private readonly right: ComparedSide,
  ) {}

  /** Turns the second model like the first, or back as it was loaded. Says whether anything changed. */
  changeModelDir(mode: string): boolean {
    if (mode === this.dirMode) return false
    this.dirMode = mode
    for (const id of all(this.right)) {
      const matrix = mode === AUTOADJUST ? this.adjusted(id) : undefined
      this.sceneView.setBatchedObjectMatrix(id, matrix)
    }
    return true
  }

  private adjusted(id: string): Matrix4 | undefined {
    const part = this.sceneView.meshDataMap.get(id)
    if (!part) return undefined
    const turn = new Quaternion().setFromRotationMatrix(new Matrix4().fromArray(this.similarDirMatrixMap[id] ?? ONE))
    const place = new Vector3().setFromMatrixPosition(part.matrix).applyQuaternion(turn)
    return new Matrix4().compose(place, turn, new Vector3(1, 1, 1))
  }

  show(mode: string): void {
    const { left, right, sceneView } = this
    const shown: Partial<Record<string, readonly string[]>> = {
      [DIFFERENCEINTERSECTION]: [...left.same, ...right.same],
      [DIFFERENCE1_2]: left.diff,
      [DIFFERENCE2_1]: right.diff,
    }
    const visible = new Set(shown[mode] ?? [...all(left), ...all(right)])
    for (const id of [...all(left), ...all(right)]) sceneView.setBatchedMeshVisible(id, visible.has(id))
    this.changeModelPosition(mode)
  }

  /** Side by side the second model stands to the right of the first, else both are where they were loaded. */
  private changeModelPosition(mode: string): void {
    const { sceneView } = this
    const ids = all(this.right)
    for (const id of ids) sceneView.setOffsetFromLoaded(id)
    if (mode !== SEPARATEDISPLAY) return
    const boxOf = (parts: readonly string[]) => parts.reduce((box, id) => box.union(sceneView.boxOf(id)), new Box3())
    const [first, second] = [boxOf(all(this.left)), boxOf(ids)]
    if (first.isEmpty() || second.isEmpty()) return
    const width = first.max.x - first.min.x + second.max.x - second.min.x
    const offset = new Vector3(first.max.x - second.min.x + GAP * width, 0, 0)
    for (const id of ids) sceneView.setOffsetFromLoaded(id, offset)
  }
}

const ONE = new Matrix4().toArray()
