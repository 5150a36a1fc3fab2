/*
 * Makes a record for each mesh, line and point object of a loaded group, and keeps the drawn
 * objects in step with these records. The constructor lets the optimizer gather meshes into
 * batches, then takes what stayed single and after that the members of the batches. A private map
 * leads from each record to the mesh or instance that draws it. Whoever changes a record calls the
 * method for place, paint or visibility afterwards, which copies the record's values over. Edges
 * join the same map later, when they are first asked for.
 */
import {
  Color,
  type Group,
  Line,
  LineBasicMaterial,
  LineLoop,
  LineSegments,
  type Material,
  Mesh,
  type Object3D,
  Points,
} from 'three'
import { DEFAULT_LINE_COLOR } from '../../model/colors.ts'
import { type EdgeLine, type FaceMesh, MeshData } from '../../model/meshData.ts'
import { SceneOptimizer } from '../loading/sceneOptimizer.ts'
import { edgesOfAll } from '../loading/sharpEdges.ts'
import { materialsOf } from '../materials.ts'
import { BatchedLine, type BatchedMesh } from './batchedMesh.ts'
import type { PartDisplay } from './partDisplay.ts'

/**
 * Where a part is drawn and how the file wanted it to look. Without a batch the mesh draws itself,
 * and the instance means nothing.
 */
interface Shown {
  mesh: FaceMesh | EdgeLine
  batch?: BatchedMesh
  instance: number
  /** Its instance among the edges. */
  edges?: number
  /** Of the file. */
  color: Color
  /**
   * A factor for the opacity of the part: 0.5 here and 0.5 there give 0.25.
   */
  opacity: number
  /**
   * Keeps a material blended even when its opacity is 1.
   */
  transparent: boolean
}

type ColoredMaterial = Material & { color?: Color }

/** Of lines and points that have none in their file, and would not be seen. */
const NO_COLOR = 'ffffff'

/**
 * The meshes of a file, each a part. Equal ones are drawn together. A file says nothing of faces, edges or assemblies;
 * edges are found when somebody wants to see them. Lines and points are parts as well, but nobody can pick them.
 */
export class FileParts implements PartDisplay {
  readonly parts = new Map<string, MeshData>()
  readonly objects: Object3D[] = []
  private readonly shown = new Map<MeshData, Shown>()
  /**
   * Set by the first search for edges, even when that finds none.
   */
  private edges?: BatchedLine

  constructor(group: Group) {
    const optimizer = new SceneOptimizer(group, { debug: true })
    optimizer.toBatchedMesh()
    // The places of the parts and of the converted lines are copied from the world matrices, so
    // these must be right before the walk.
    group.updateMatrixWorld(true)
    group.traverse((object) => {
      // A batch is a mesh too. The last case passes over those of the optimizer, whose members are
      // taken one by one further down.
      if (object instanceof Line) this.takeLines(inPieces(object))
      else if (object instanceof Points) this.takeLines(object as unknown as EdgeLine)
      else if (object instanceof Mesh && !optimizer.members.has(object as never)) {
        this.take(object as FaceMesh)
        this.objects.push(object)
      }
    })
    for (const [batch, meshes] of optimizer.members) {
      // Colour and opacity stand with the instances.
      for (const material of batch.materials as readonly ColoredMaterial[]) {
        // The shader multiplies the material's colour by that of the instance. Were it not white,
        // a grey of 0.5 would come out as 0.25.
        material.color?.set('#ffffff')
        material.opacity = 1
      }
      // Relies on the list having the order of the instances: the position of a mesh is its
      // instance number.
      for (const [instance, mesh] of meshes.entries()) this.take(mesh, batch, instance)
      // With no parent given, the batch's own matrix is the identity, or just the mirror for
      // mirrored parts.
      batch.standInWorld()
      this.objects.push(batch)
    }
  }

  private makePart(mesh: FaceMesh | EdgeLine, batch?: BatchedMesh, instance = 0): { part: MeshData; color: Color } {
    // Counts from 1, so no part gets the pick number 0. This gives unique names only because parts
    // are never taken out of the map.
    const index = this.parts.size + 1
    const part = new MeshData(`part-${index}`, index, mesh.matrixWorld.clone())
    part.pickNumber = index
    this.parts.set(part.id, part)
    // Of several materials, the first speaks for the part.
    const [material] = materialsOf(mesh) as ColoredMaterial[]
    const color = material?.color?.clone() ?? new Color('#ffffff')
    const { opacity = 1, transparent = false } = material ?? {}
    this.shown.set(part, { mesh, batch, instance, color, opacity, transparent })
    // The colour is the very object kept in the map, so a caller that changes it changes what is
    // painted later.
    return { part, color }
  }

  private take(mesh: FaceMesh, batch?: BatchedMesh, instance = 0): void {
    const { part, color } = this.makePart(mesh, batch, instance)
    Object.assign(mesh, { solidId: part.id, originColor: `#${color.getHexString()}` })
    batch?.setPickNumberAt(instance, part.pickNumber)
    part.addMesh(mesh)
    // A single mesh already looks as the file says. Painting it would only copy its material too
    // early.
    if (batch) this.paint(part)
  }

  private takeLines(lines: EdgeLine): void {
    const { part, color } = this.makePart(lines)
    part.addEdges(lines)
    this.objects.push(lines)
    // Changes the remembered colour as well. White with vertex colours stays, since it leaves
    // those as they are.
    if (color.getHexString() === NO_COLOR && !lines.material.vertexColors) color.set(DEFAULT_LINE_COLOR)
    this.paint(part)
  }

  /**
   * Finds the edges and gives back their batch, for the caller to show. Later calls, and files
   * without edges, give undefined.
   */
  makeEdges(): BatchedLine | undefined {
    if (this.edges) return undefined
    // What bends has its edges elsewhere in each picture.
    const stiff = [...this.shown.values()].filter(({ mesh }) => mesh.type === 'Mesh')
    const known = edgesOfAll(stiff.map(({ mesh }) => mesh.geometry))
    // Each geometry counts once, however many parts repeat it, because the batch shares it.
    const maxVertexCount = [...known.values()].reduce((sum, edges) => sum + edges.getAttribute('position').count, 0)
    const edges = new BatchedLine(
      { maxGeometryCount: this.shown.size, maxVertexCount, maxIndexCount: 0 },
      new LineBasicMaterial(),
    )
    // Stands before the check for an empty result, so that a file without edges isn't searched
    // again.
    this.edges = edges
    if (!known.size) return undefined
    for (const [part, shown] of this.shown) {
      const own = known.get(shown.mesh.geometry)
      if (!own) continue
      // Must come before the three calls below, which pass over parts that have no edge instance.
      shown.edges = edges.applyGeometry(own)
      edges.setPickNumberAt(shown.edges, part.pickNumber)
      // Set once here; painting a part changes only the opacity of its edges.
      edges.setColorAt(shown.edges, new Color(DEFAULT_LINE_COLOR))
      this.place(part)
      this.paint(part)
      this.show(part)
    }
    this.objects.push(edges)
    return edges
  }

  place(part: MeshData): void {
    const shown = this.shown.get(part)
    shown?.batch?.setMatrixAt(shown.instance, part.place)
    if (shown?.edges !== undefined) this.edges?.setMatrixAt(shown.edges, part.place)
    // Three.js computes missing bounds anew. Old ones could make it skip edges that have moved
    // into view.
    if (this.edges) this.edges.boundingSphere = this.edges.boundingBox = null
  }

  paint(part: MeshData): void {
    const shown = this.shown.get(part)
    if (!shown) return
    const { mesh, batch, instance } = shown
    // A colour given to the part wins over that of the file.
    const color = part.color ?? shown.color
    const opacity = part.alpha * shown.opacity
    if (shown.edges !== undefined) this.edges?.setAlphaAt(shown.edges, part.lineAlpha)
    if (batch) {
      batch.setColorAt(instance, color)
      batch.setAlphaAt(instance, opacity)
      return
    }
    // Other meshes may share the material.
    if (!mesh.userData.ownMaterial) {
      // Copied at the first painting only; the mark on the mesh stops further copies. A list stays
      // a list, because the groups of the geometry point into it by position.
      const copies = materialsOf(mesh).map((material) => material.clone())
      mesh.material = (Array.isArray(mesh.material) ? copies : copies[0]) as Material
      mesh.userData.ownMaterial = true
    }
    for (const material of materialsOf(mesh) as ColoredMaterial[]) {
      material.color?.copy(color)
      Object.assign(material, { opacity, transparent: shown.transparent || opacity < 1 })
    }
  }

  show(part: MeshData): void {
    const shown = this.shown.get(part)
    if (!shown) return
    // Faces and edges are judged apart: a part with opacity 0 can still show its edges.
    if (shown.batch) shown.batch.setVisibilityAt(shown.instance, part.visible && part.alpha > 0)
    else shown.mesh.visible = part.visible && part.alpha > 0
    if (shown.edges !== undefined) this.edges?.setVisibilityAt(shown.edges, part.visible && part.lineAlpha > 0)
  }

  dispose(): void {
    for (const object of this.objects) {
      object.removeFromParent()
      ;(object as Mesh).geometry.dispose()
      for (const material of materialsOf(object)) material.dispose()
    }
    // From here on, painting or showing a part finds no entry and does nothing.
    this.shown.clear()
  }
}

/** Whoever reads lines expects both ends of each piece, as edges have them. */
function inPieces(line: Line): EdgeLine {
  // Already in pieces, so it is used as it is, without a copy.
  if (line instanceof LineSegments) return line as EdgeLine
  const { index, attributes } = line.geometry
  // The corners in the order of drawing: the index if there is one, else 0, 1, 2 and so on.
  const chain = Array.from({ length: index?.count ?? attributes.position.count }, (_, i) => index?.getX(i) ?? i)
  if (line instanceof LineLoop) chain.push(chain[0])
  // The shifted list pairs each corner with the one before it: 0, 1, 2 becomes 0, 1, 1, 2.
  const pieces = chain.slice(1).flatMap((end, i) => [chain[i], end])
  // Works on a copy, since other objects may use the same geometry with its old index.
  const lines = new LineSegments(line.geometry.clone().setIndex(pieces), line.material)
  // The new object has no parent to get its place from, and the part reads this matrix.
  lines.matrixWorld.copy(line.matrixWorld)
  return lines as EdgeLine
}
