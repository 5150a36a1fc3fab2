/*
 * Joins two hosts into one that the viewer can open like a single model. Loading comes first: it
 * fetches both models, brings them to a common form, gives their ids different prefixes, compares
 * them and keeps the contents in the closure. Comparing again, finding the turn and filling the
 * table of information all read those kept contents, so they depend on a finished load. In every
 * pair the left model has index 0 and the right one index 1.
 */
import { Box3, type Matrix4, Vector3 } from 'three'
import { UserError } from '#common/program/notify.ts'
import type { NativeContent, StructureNode } from '#common/protocol/models.ts'
import type { CompareBox, CompareSide, Comparison, ModelContent, ViewerHost } from '#viewer3d/viewer/host.ts'
import type { FilePlace } from '#viewer3d/viewer/loading/meshFiles.ts'
import { wholeContent } from '../tileMeasures.ts'
import { memoryApi } from '../memoryApi.ts'
import { compareModels } from './compareModels.ts'
import { nativeContent, withPrefix } from './nativeContent.ts'
import { partsOf } from './parts.ts'
import { similarTurn } from './similarTurn.ts'

/** Shows two models as one, and tells what they share. */
export function compareHost(left: ViewerHost, right: ViewerHost): ViewerHost {
  const hosts = [left, right]
  const [leftName, rightName] = hosts.map(({ fileInfo }) => fileInfo.name)
  let contents: NativeContent[] = []
  let systems: readonly [Matrix4, Matrix4] | undefined
  // Kept after the first request, because finding the turn goes through the parts of both models.
  // It depends on the coordinate systems, so it is dropped when they change.
  let turns: Record<string, number[]> | undefined
  const compare: Comparison = {
    leftName,
    rightName,
    again(chosen) {
      systems = chosen
      turns = undefined
      compare.sides = compareModels(contents[0], contents[1], systems)
    },
    getSimilarDirs() {
      if (turns) return turns
      const [first, second] = contents.map((content, side) => partsOf(content, systems?.[side]))
      const turn = similarTurn(first, second).toArray()
      turns = Object.fromEntries(second.map(({ id }) => [id, turn]))
      return turns
    },
  }
  // Later keys win over the spread of the left host. Members set to undefined are switched off on
  // purpose: without that, the left model's own would answer for both.
  return {
    ...left,
    fileInfo: {
      ...left.fileInfo,
      name: `${leftName} – ${rightName}`,
      kind: 'solid',
      lodUrl: undefined,
      measurementUrl: undefined,
    },
    compare,
    // What is added while two models are compared belongs to neither.
    viewerApi: memoryApi(),
    onReferencesChanged: undefined,
    getDimensions: undefined,
    async getContent() {
      const loaded = await Promise.all(hosts.map(contentOf))
      // What stands far away comes near, and both by the same way as long as they stand near each other.
      const place: FilePlace = loaded.some(({ structure }) => structure) ? { origin: new Vector3() } : {}
      // The conversions run one after the other, because the place is copied for the second model
      // only after the first conversion had the chance to set an origin in it. Inside this method
      // left and right are contents and no longer the hosts.
      const left = await nativeContent(loaded[0], place)
      const otherPlace: FilePlace = { ...place, mayDiffer: true }
      const right = await nativeContent(loaded[1], otherPlace)
      compare.origins = [place, otherPlace].map(({ origin = new Vector3() }) => origin)
      // Both files may use the same ids, for instance when a model is compared with itself.
      // Without the prefixes the joined lists and the merged measureData would mix them up.
      contents = [left, right].map((content, side) => {
        if (!content) throw new UserError('viewer3d.empty')
        const own = withPrefix(side ? 'r-' : 'l-', content)
        Object.assign(own.structure, { name: hosts[side].fileInfo.name })
        return own
      })
      const [first, second] = contents
      compare.sides = compareModels(first, second)
      const all = <K extends 'faces' | 'edges' | 'solids'>(name: K) =>
        contents.flatMap((content) => content[name] ?? [])
      return {
        structure: {
          ...{ id: 'compared', name: 'compared', type: 'tCompound' },
          subShapes: contents.map(({ structure }) => structure),
        },
        faces: all('faces'),
        edges: all('edges'),
        solids: all('solids'),
        measureData: { ...first.measureData, ...second.measureData },
        origin: place.origin,
      }
    },
    async getCompareListApi() {
      const [first, second] = contents
      if (!first || !second) return undefined
      const [lSolidInfo, rSolidInfo] = hosts.map(
        ({ fileInfo }, side): CompareSide => ({
          filename: fileInfo.name,
          // Samples are no files.
          type: fileInfo.kind === 'solid' || fileInfo.kind === 'tiles' ? '' : fileInfo.kind,
          information: { parts: countParts(contents[side]), size: fileInfo.size || undefined },
        }),
      )
      return { boxInfo: { leftBox: boxOf(first), rightBox: boxOf(second) }, lSolidInfo, rSolidInfo }
    },
  }
}

/**
 * Missing content becomes an empty object here, and is reported later by getContent. With a lodUrl
 * and a structure, the measures are fetched as well and the whole content is built from both.
 */
async function contentOf({ fileInfo, getContent, viewerApi }: ViewerHost): Promise<ModelContent> {
  const content = (await getContent()) ?? {}
  if (!fileInfo.lodUrl || !content.structure) return content
  return wholeContent(content.structure, await viewerApi.getBin('measures'))
}

const countParts = (content: NativeContent) => partsOf(content).length

function boxOf(content: NativeContent): CompareBox {
  const box = new Box3()
  for (const part of partsOf(content)) box.union(part.box)
  // The length is the longest outer girth of a face, not an extent of the box. The check for an
  // empty list is needed because reduce without a start value throws on one.
  const girths = (content.faces ?? []).map(({ outerGirth = 0 }) => outerGirth)
  return {
    box: box.isEmpty() ? undefined : box,
    length: girths.length ? girths.reduce((most, girth) => Math.max(most, girth)) : undefined,
    volume: volumeOf(content),
  }
}

/** Of all parts, also of those that repeat another one. */
function volumeOf({ structure, solids = [] }: NativeContent): number | undefined {
  if (!solids.length) return undefined
  const known = new Map(solids.map(({ solidId, volume = 0 }) => [solidId, volume]))
  // A node that repeats a part counts with the volume of that part. With a solid of 100 and two
  // nodes whose refId names it, the sum is 100 + 100 + 100 = 300. Nodes without a known volume add
  // 0.
  const sum = ({ id, refId, subShapes = [] }: StructureNode): number =>
    (known.get(refId ?? id) ?? 0) + subShapes.reduce((all, sub) => all + sum(sub), 0)
  return sum(structure)
}
