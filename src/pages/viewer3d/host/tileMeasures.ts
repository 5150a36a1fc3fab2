/*
 * Joins a tree of parts with an archive that describes each form once. Both exports read all forms
 * and then walk the tree: one gives only the placed measures, the other a tree that carries its
 * own triangles. A node finds its form by name, without the ending .stp in the tree and .json in
 * the archive.
 */
import { unzipSync } from 'fflate'
import type { MeasureData, NativeContent, StructureNode } from '#common/protocol/models.ts'
import type { SolidModel } from '#common/protocol/solids.ts'
import { solidContent } from '#viewer3d/model/solidContent.ts'
import { cloneMeasureData } from '#viewer3d/viewer/loading/archives.ts'
import { matrixOf } from '#viewer3d/viewer/loading/loadData.ts'
import { placeMeasure } from '#viewer3d/viewer/loading/placeMeasure.ts'
import { withPrefix } from './compare/nativeContent.ts'

/** The forms that an archive describes exactly, by their names. */
function readForms(archive: ArrayBuffer): Map<string, NativeContent> {
  const entries = Object.entries(unzipSync(new Uint8Array(archive)))
  return new Map(
    entries.map(([name, bytes]) => [
      name.replace(/\.json$/, ''),
      solidContent(JSON.parse(new TextDecoder().decode(bytes)) as SolidModel),
    ]),
  )
}

const formOf = ({ references }: StructureNode) => references?.[0].replace(/\.stp$/, '')

const recordsOf = ({ faces = [], edges = [], solids = [] }: NativeContent) => [...faces, ...edges, ...solids]

/** Each form is described once in the archive; its measures are those of every part that shows it. */
export function tileMeasures(structure: StructureNode, archive: ArrayBuffer): Record<string, MeasureData> {
  const forms = readForms(archive)
  const measures = new Map<string, MeasureData>()
  const visit = (node: StructureNode) => {
    const form = forms.get(formOf(node) ?? '')
    if (form) {
      // Solids have no occId, so they are filed under their solidId.
      const records = Object.fromEntries(recordsOf(form).map((record) => [record.occId ?? record.solidId, record]))
      // Adds this node's copies to measures, which gathers them for the whole tree.
      cloneMeasureData(records, [{ id: node.id, matrix: matrixOf(node.matrix) }], measures)
    }
    node.subShapes?.forEach(visit)
  }
  visit(structure)
  return Object.fromEntries(measures)
}

/** A model in tiles as one that comes at once, for whoever needs all of it. */
export function wholeContent(structure: StructureNode, archive: ArrayBuffer): NativeContent {
  const forms = readForms(archive)
  /** The first part of each form has the triangles, and the others repeat it. */
  const first = new Map<string, string>()
  const measures: MeasureData[] = []
  const visit = (node: StructureNode): StructureNode => {
    const name = formOf(node)
    const form = name !== undefined && forms.get(name)
    // A node without a known form is a group and keeps its place in the tree. Below a node with a
    // form nothing is visited.
    if (!name || !form) return { ...node, subShapes: node.subShapes?.map(visit) }
    const known = first.get(name)
    // Repeats add no measures of their own; they only point to the part that has them.
    if (known !== undefined) return { ...node, references: undefined, refId: known }
    first.set(name, node.id)
    // Records of all forms end up in the same lists, so the name in front keeps their ids apart.
    const own = withPrefix(`${name}-`, form)
    const matrix = matrixOf(node.matrix)
    // The solid takes the id of the node that shows it. Only the records are moved by the matrix,
    // because the node keeps its own and its triangles stay as the form has them.
    for (const record of recordsOf(own))
      measures.push(placeMeasure(record.solidId === undefined ? record : { ...record, solidId: node.id }, matrix))
    const { faces, triangulations, edges, edgeTriangulations, color } = own.structure.subShapes?.[0] ?? own.structure
    return { ...node, references: undefined, faces, triangulations, edges, edgeTriangulations, color }
  }
  const whole = visit(structure)
  const isSolid = ({ solidId }: MeasureData) => solidId !== undefined
  return { structure: whole, faces: measures.filter((record) => !isSolid(record)), solids: measures.filter(isSolid) }
}
