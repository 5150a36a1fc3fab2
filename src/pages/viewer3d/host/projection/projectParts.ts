/*
 * Turns parts into flat line drawings, one for each placement, with seen and hidden lines apart.
 * All triangles go into one ray tree that serves every view, while edges and outlines are
 * projected anew for each. In a view, each line is cut where others meet it, a ray from the middle
 * of each piece towards the eye decides whether it is hidden, and pieces that coincide are dropped
 * before the rest is joined into lines. Tolerances follow the size of the drawing.
 */
import { Box2, BufferAttribute, BufferGeometry, DoubleSide, Ray, Vector2, Vector3 } from 'three'
import { MeshBVH } from 'three-mesh-bvh'
import { inSlices, nextTurn } from '#common/slices.ts'
import type { MeshData } from '#viewer3d/model/meshData.ts'
import type { ProjectedView, ViewPlacement } from '#viewer3d/viewer/host.ts'
import type { SceneView } from '#viewer3d/viewer/sceneView.ts'
import { coincides, meetings, type Segment, SegmentGrid } from './segmentGrid.ts'
import { PartStrokes, type Stroke } from './strokes.ts'

/** Shares of the size of what is drawn: what lies nearer than this lies at one place. */
const REACH = 1e-5

interface Drawn extends Segment {
  stroke: Stroke
}

/**
 * Draws parts, by their numbers in the structure, as they are seen along `vDir` of each placement with `vxDir` to the
 * right. Each view tells apart what is seen and what the parts hide.
 */
export async function projectParts(
  view: SceneView,
  ids: readonly number[],
  placements: readonly ViewPlacement[],
): Promise<ProjectedView[]> {
  const wanted = new Set(ids)
  const parts = [...view.meshDataMap.values()].filter(({ index }) => wanted.has(index))
  const tree = treeOf(parts)
  const strokes = parts.map((part) => new PartStrokes(part))
  const views: ProjectedView[] = []
  // One after the other, so that the page goes on.
  for (const placement of placements) views.push(tree ? await draw(strokes, tree, placement) : empty())
  return views
}

const corner = new Vector2()

const empty = (): ProjectedView => ({ visible: [], hidden: [] })

/** All triangles in one tree, for rays. */
function treeOf(parts: readonly MeshData[]): MeshBVH | undefined {
  const positions: number[] = []
  const point = new Vector3()
  for (const { mergedMeshes, place } of parts)
    for (const { geometry } of mergedMeshes) {
      const points = geometry.getAttribute('position')
      const count = geometry.index?.count ?? points.count
      for (let i = 0; i < count; i++) {
        point.fromBufferAttribute(points, geometry.index?.getX(i) ?? i).applyMatrix4(place)
        positions.push(point.x, point.y, point.z)
      }
    }
  if (!positions.length) return undefined
  // The points are already in world coordinates and have no index: each three in a row are a
  // triangle.
  return new MeshBVH(new BufferGeometry().setAttribute('position', new BufferAttribute(new Float32Array(positions), 3)))
}

async function draw(parts: readonly PartStrokes[], tree: MeshBVH, placement: ViewPlacement): Promise<ProjectedView> {
  const [origin, sight, right] = [placement.loc, placement.vDir, placement.vxDir].map(
    ({ x, y, z }) => new Vector3(x, y, z),
  )
  sight.normalize()
  right.normalize()
  // With x to the right and the sight along y, this gives z as up.
  const up = new Vector3().crossVectors(right, sight)
  const toEye = sight.clone().negate()
  const way = new Vector3()
  const flat = (point: Vector3) => {
    way.subVectors(point, origin)
    return [way.dot(right), way.dot(up)]
  }
  // Edges are the same for each view, outlines depend on where the eye is.
  const drawn = parts
    .flatMap((part) => [...part.edges, ...part.outlines(toEye)])
    .map((stroke): Drawn => {
      const [[u0, v0], [u1, v1]] = [flat(stroke.start), flat(stroke.end)]
      return { u0, v0, u1, v1, stroke }
    })
  const box = new Box2()
  for (const { u0, v0, u1, v1 } of drawn) box.expandByPoint(corner.set(u0, v0)).expandByPoint(corner.set(u1, v1))
  const extent = Math.max(...box.getSize(corner))
  // For a drawing 1000 wide this is 0.01.
  const reach = REACH * extent
  const grid = new SegmentGrid<Drawn>(extent, drawn.length, reach)
  // A line seen end on shrinks to a point; it cuts nothing and is not drawn.
  for (const segment of drawn) if (lengthOf(segment) > reach) grid.add(segment)

  const ray = new Ray(new Vector3(), toEye)
  const pieces = { visible: [] as Segment[], hidden: [] as Segment[] }
  await inSlices(
    drawn,
    (segment) => {
      const length = lengthOf(segment)
      if (length <= reach) return
      // The reach as a share of this line, since cuts are shares from 0 to 1.
      const least = reach / length
      const cuts = [0, 1]
      // Whether a line is seen is judged once for each piece, so it is cut wherever another line
      // meets it. Meetings at its very ends would only give empty pieces.
      for (const other of grid.near(segment))
        if (other !== segment)
          for (const at of meetings(segment, other, reach)) if (at > least && at < 1 - least) cuts.push(at)
      cuts.sort((a, b) => a - b)
      let from = 0
      for (const to of cuts) {
        // `from` stays, so a tiny piece is added to the next one and leaves no gap. The last cut,
        // 1, is always far enough from the one before.
        if (to - from <= least) continue
        const { start, end, beside } = segment.stroke
        // Cuts at 0, 0.4 and 1 are tested at 0.2 and 0.7. Shares on the flat line hold in space
        // too, as the projection is parallel. The small step to the eye keeps the ray from hitting
        // the surface the line lies on.
        ray.origin.lerpVectors(start, end, (from + to) / 2).addScaledVector(toEye, 10 * reach)
        if (beside) ray.origin.add(beside)
        // Triangles hide from both sides, whichever way their corners run.
        const side = tree.raycastFirst(ray, DoubleSide) ? pieces.hidden : pieces.visible
        side.push(part(segment, from, to))
        from = to
      }
    },
    { longest: 60, pause: nextTurn },
  )
  // What is seen hides what coincides with it, and nothing is drawn twice.
  const taken = new SegmentGrid<Segment>(extent, drawn.length, reach)
  const once = (list: Segment[]) =>
    chain(
      list.filter((piece) => {
        // Looks around the middle of the piece, and compares only with pieces that were kept
        // before it.
        for (const other of taken.near(middle(piece))) if (coincides(piece, other, 2 * reach)) return false
        taken.add(piece)
        return true
      }),
      reach,
    )
  // The order matters: visible pieces fill the grid first, so hidden ones that lie on them are
  // dropped.
  return { visible: once(pieces.visible), hidden: once(pieces.hidden) }
}

const lengthOf = ({ u0, v0, u1, v1 }: Segment) => Math.hypot(u1 - u0, v1 - v0)

const part = ({ u0, v0, u1, v1 }: Segment, from: number, to: number): Segment => ({
  u0: u0 + from * (u1 - u0),
  v0: v0 + from * (v1 - v0),
  u1: u0 + to * (u1 - u0),
  v1: v0 + to * (v1 - v0),
})

const middle = (segment: Segment) => part(segment, 0.5, 0.5)

/** Pieces that follow one another become one line. */
function chain(pieces: readonly Segment[], reach: number): number[][] {
  const lines: number[][] = []
  let line: number[] = []
  for (const { u0, v0, u1, v1 } of pieces) {
    // Before the first piece there is no last point; Infinity is beyond any reach and so starts a
    // line.
    const [u = Infinity, v = Infinity] = line.slice(-2)
    // The line is in the list from its start, and later points are pushed into that same array.
    if (Math.hypot(u - u0, v - v0) > reach) lines.push((line = [u0, v0]))
    line.push(u1, v1)
  }
  return lines
}
