import { Box3, Matrix4, Quaternion, Vector3 } from 'three'
import { DISPLAYFUNCID } from '../../model/ids.ts'
import type { ComparedSide } from '../../viewer/host.ts'
import type { SceneView } from '../../viewer/sceneView.ts'

const { AUTOADJUST, DIFFERENCE1_2, DIFFERENCE2_1, DIFFERENCEINTERSECTION, SEPARATEDISPLAY } = DISPLAYFUNCID

/** Between two models that stand side by side, as a share of their widths. */
const GAP = 0.1

const all = ({ same, diff }: ComparedSide) => [...same, ...diff]

export interface ComparedPlaces {
  /** Coordinate systems of the two models that are laid on each other; without them the models stay as they were loaded. */
  systems?: readonly [Matrix4, Matrix4]
  /** Hears how far the second model stands beside its place. */
  onOffset?(offset: Vector3): void
}

/** Two models in one view: how the second one stands to the first, and what of both is seen. */
export class ComparedModels {
  /** Turns a part of the second model as its counterpart stands, by the key of the part; sixteen numbers. */
  similarDirMatrixMap: Readonly<Record<string, readonly number[]>> = {}
  private dirMode?: string

  constructor(
    private readonly sceneView: SceneView,
    private readonly left: ComparedSide,
    private readonly right: ComparedSide,
    private readonly places: ComparedPlaces = {},
  ) {
    for (const side of [0, 1] as const) this.place(side)
  }

  /** Puts a model where its coordinate system is that of the world, and turns it there. */
  private place(side: 0 | 1, turnOf?: (id: string) => Matrix4): void {
    const system = this.places.systems?.[side].clone().invert()
    for (const id of all(side ? this.right : this.left)) {
      const part = this.sceneView.meshDataMap.get(id)
      if (!part || (!system && !turnOf && !part.placed)) continue
      const place = part.matrix.clone()
      if (system) place.premultiply(system)
      if (turnOf) place.premultiply(turnOf(id))
      this.sceneView.setBatchedObjectMatrix(id, system || turnOf ? place : undefined)
    }
  }

  /** Turns the second model like the first, or back as it was. Says whether anything changed. */
  changeModelDir(mode: string): boolean {
    if (mode === this.dirMode) return false
    this.dirMode = mode
    this.place(1, mode === AUTOADJUST ? (id) => this.turnOf(id) : undefined)
    return true
  }

  private turnOf(id: string): Matrix4 {
    const matrix = new Matrix4().fromArray(this.similarDirMatrixMap[id] ?? ONE)
    return new Matrix4().makeRotationFromQuaternion(new Quaternion().setFromRotationMatrix(matrix))
  }

  /** What an arrangement shows of both. */
  shownIn(mode: string): ReadonlySet<string> {
    const { left, right } = this
    const shown: Partial<Record<string, readonly string[]>> = {
      [DIFFERENCEINTERSECTION]: [...left.same, ...right.same],
      [DIFFERENCE1_2]: left.diff,
      [DIFFERENCE2_1]: right.diff,
    }
    return new Set(shown[mode] ?? [...all(left), ...all(right)])
  }

  show(mode: string): void {
    const { left, right, sceneView } = this
    const visible = this.shownIn(mode)
    for (const id of [...all(left), ...all(right)]) sceneView.setBatchedMeshVisible(id, visible.has(id))
    this.changeModelPosition(mode)
  }

  /** Side by side the second model stands to the right of the first, else both are where they belong. */
  changeModelPosition(mode: string): void {
    const { sceneView } = this
    const ids = all(this.right)
    for (const id of ids) sceneView.setOffsetFromLoaded(id)
    const offset = mode === SEPARATEDISPLAY ? this.beside(ids) : new Vector3()
    if (offset.x) for (const id of ids) sceneView.setOffsetFromLoaded(id, offset)
    this.places.onOffset?.(offset)
  }

  private beside(ids: readonly string[]): Vector3 {
    const boxOf = (parts: readonly string[]) =>
      parts.reduce((box, id) => box.union(this.sceneView.boxOf(id)), new Box3())
    const [first, second] = [boxOf(all(this.left)), boxOf(ids)]
    if (first.isEmpty() || second.isEmpty()) return new Vector3()
    const width = first.max.x - first.min.x + second.max.x - second.min.x
    return new Vector3(first.max.x - second.min.x + GAP * width, 0, 0)
  }
}

const ONE = new Matrix4().toArray()
