/*
 * Builds a steel hall from four forms that are each described once per precision and then only
 * placed by matrices. `parts` yields the placements, from which `hallInSteps` makes the tree of
 * named parts and the lists of ids for each bay. Each bay then becomes a coarse tile with a fine
 * one below it, both showing the same ids. The measures of the fine forms go into an archive
 * beside the tiles.
 */
import { zipSync } from 'fflate'
import type { Matrix4, Vector3 } from 'three'
import type { NativeContent, StructureNode } from '#common/protocol/models.ts'
import { packModel } from '#common/protocol/packedModels.ts'
import type { SolidModel, SolidTriangulation, TriangulationData } from '#common/protocol/solids.ts'
import { type Tile, TILE_SET, type TileContent, type TileSet } from '#common/protocol/tiles.ts'
import { type Body, type Corner, join, place, polygon, push, rectangle, regular, standing, turn, vec } from './build.ts'
import { atOnce, describe, type Steps } from './describe.ts'

/** A model that comes in tiles: what its requests answer. */
export interface TiledModel {
  content: NativeContent
  tiles: Record<string, Uint8Array>
  archives: Record<string, Uint8Array>
}

/** Columns stand this far apart, along the hall and across. */
const [ALONG, ACROSS] = [6000, 8000]
const [COLUMNS, ROWS] = [8, 4]
const HEIGHT = 6000
const PLATE = 25
const FLANGE = 200

/** Where an outline is coarse by as much, nobody sees it from afar. */
const COARSE = 30

/** The outline of a rolled beam; without its round corners it is the coarse one. */
function beam(width: number, height: number, radius: number) {
  const [x, y, flange, web] = [width / 2, height / 2, 15, 4.5]
  const side: Corner[] = [
    [x, -y],
    [x, flange - y],
    [web, flange - y, radius],
    [web, y - flange, radius],
    [x, y - flange],
    [x, y],
  ]
  // The second half is the first one turned by 180° about the middle, which keeps the direction of
  // the outline: [x, -y] is followed six corners later by [-x, y].
  return polygon(...side, ...side.map(([x, y, r]): Corner => [-x, -y, r]))
}

const column = (radius: number) =>
  join(
    push(rectangle(-150, -150, 150, 150), PLATE),
    place(push(beam(FLANGE, FLANGE, radius), HEIGHT - PLATE), standing(vec(0, 0, PLATE))),
  )
/**
 * A beam runs from flange to flange, so it is shorter than the distance of the columns by half a
 * flange at each end: 6000 becomes 5800.
 */
const girder = (length: number) => (radius: number) => push(beam(150, 300, radius), length - FLANGE)
const head = () => push(regular(6, 46), 19)
/**
 * Radius 0 stands for the coarse precision, where a bolt is just its head.
 */
const bolt = (radius: number) => (radius ? join(head(), turn(polygon([0, -90], [15, -86], [15, 0], [0, 0]))) : head())

const forms: Record<string, { name: string; color: string; body: (radius: number) => Body }> = {
  column: { name: 'Column', color: '#9C4A3A', body: column },
  girder: { name: 'Girder', color: '#4F7CAC', body: girder(ALONG) },
  crossbeam: { name: 'Crossbeam', color: '#7F95A8', body: girder(ACROSS) },
  bolt: { name: 'Bolt', color: '#5F6670', body: bolt },
}

interface Part {
  form: string
  matrix: Matrix4
  /** Between which columns it stands, along the hall. */
  bay: number
}

/**
 * Yields 32 columns with 128 bolts, 56 girders with 112 and 24 crossbeams with 48, which makes
 * 400. The order decides the numbers in the ids.
 */
function* parts(): Generator<Part> {
  // Middle of a beam 300 high whose upper side is level with the top of the columns.
  const top = HEIGHT - 150
  for (let bay = 0; bay < COLUMNS; bay++)
    for (let row = 0; row < ROWS; row++) {
      const foot = vec(bay * ALONG, row * ACROSS)
      const at = (x: number, y: number, z: number) => foot.clone().add(vec(x, y, z))
      const put = (form: string, loc: Vector3, z?: Vector3, x?: Vector3): Part => ({
        form,
        bay,
        matrix: standing(loc, z, x),
      })
      yield put('column', foot)
      for (const [x, y] of [
        [-120, -120],
        [120, -120],
        [120, 120],
        [-120, 120],
      ])
        yield put('bolt', at(x, y, PLATE))
      // Girders belong to the bay they start from, so the last one has none.
      if (bay < COLUMNS - 1)
        for (const z of [top, top - 2000]) {
          yield put('girder', at(FLANGE / 2, 0, z), vec(1, 0), vec(0, 1))
          for (const x of [170, ALONG - 170]) yield put('bolt', at(x, 40, z + 150))
        }
      if (row < ROWS - 1) {
        yield put('crossbeam', at(0, FLANGE / 2, top), vec(0, 1), vec(-1, 0))
        for (const y of [170, ACROSS - 170]) yield put('bolt', at(40, y, top + 150))
      }
    }
}

function packed(
  { edges, edgeTriangulations, faces, triangulations }: SolidTriangulation,
  isCoarse: boolean,
): SolidTriangulation {
  // Faces that only look like others have no measures.
  const runs = (list: SolidTriangulation['edges']) =>
    isCoarse ? list.map((run) => ({ ...run, id: `coarse-${run.id}` })) : list
  // Makes new lists and leaves the model as it is: the fine models are written as JSON later,
  // where typed arrays would turn into objects with numbered keys.
  const lists = ({ points, triangles, normals }: TriangulationData) =>
    ({
      points: new Float32Array(points),
      triangles: new Uint32Array(triangles),
      ...(normals && { normals: new Float32Array(normals) }),
    }) as unknown as TriangulationData
  return {
    edges: runs(edges),
    faces: faces.map(runs),
    edgeTriangulations: edgeTriangulations.map(lists),
    triangulations: triangulations.map(lists),
  }
}

/** 400 columns, girders and bolts, each bay a tile in two precisions. */
export function* hallInSteps(): Steps<TiledModel> {
  // Each form is a model of its own with a single body at the origin, so its ids start again from
  // 1.
  function* models(radius: number) {
    const all: Record<string, SolidModel> = {}
    for (const [key, { name, color, body }] of Object.entries(forms))
      all[key] = yield* describe({ name, parts: [{ name, body: body(radius), color }] })
    return all
  }
  const fine = yield* models(18)
  const coarse = yield* models(0)
  const nodes = new Map<string, StructureNode[]>(Object.keys(forms).map((form) => [form, []]))
  const bays = Array.from({ length: COLUMNS }, () => new Map<string, string[]>())
  let index = 0
  for (const { form, matrix, bay } of parts()) {
    // The number runs on over all forms: column1, bolt2 to bolt5, girder6.
    const id = `${form}${++index}`
    const columns = [0, 4, 8, 12].map((i) => matrix.elements.slice(i, i + 4))
    nodes.get(form)?.push({
      id,
      occId: id,
      index,
      name: forms[form].name,
      type: 'tSolid',
      references: [`${form}.stp`],
      matrix: columns,
    })
    const known = bays[bay].get(form)
    if (known) known.push(id)
    else bays[bay].set(form, [id])
  }
  // The groups take the numbers after the parts, 401 to 404; the hall itself gets 410, clear of
  // them.
  const subShapes = [...nodes].map(
    ([form, list], i): StructureNode => ({
      ...{ id: `${form}s`, occId: `${form}s`, index: index + i + 1, name: `${forms[form].name}s` },
      ...{ type: 'tCompound', subShapes: list },
    }),
  )

  const tiles: Record<string, Uint8Array> = {}
  const addTile = (name: string, bay: number, from: Record<string, SolidModel>) => {
    const content: TileContent = { forms: {} }
    for (const [form, ids] of bays[bay]) {
      // Each model holds one solid, so the first triangulation is the only one.
      const [triangulation] = Object.values(from[form].triangulations)
      content.forms[form] = {
        color: forms[form].color,
        triangulation: packed(triangulation, from === coarse),
        parts: ids,
      }
    }
    tiles[name] = packModel(content)
    return [name]
  }
  // The margins take in what stands out beyond the axes of the columns, such as foot plates, and
  // the bolts that reach below the floor. Bays 2 to 3 span 11800 to 18200 along the hall.
  const boxOf = (first: number, last: number) => ({
    min: { x: first * ALONG - 200, y: -200, z: -100 },
    max: { x: last * ALONG + 200, y: (ROWS - 1) * ACROSS + 200, z: HEIGHT + 100 },
  })
  const last = COLUMNS - 1
  const children: Tile[] = []
  for (const bay of bays.keys()) {
    // The coarse tile is the parent, and its error tells a viewer when to go on to the fine one,
    // which has an error of 0.
    children.push({
      content: addTile(`hall-2-bay${bay}`, bay, coarse),
      boundingVolumeIndex: bay + 1,
      geometricError: COARSE,
      children: [{ content: addTile(`hall-1-bay${bay}`, bay, fine), geometricError: 0 }],
    })
    yield
  }
  // Box 0 is the whole hall, so the bays count from 1. The last bay ends at its own columns: 41800
  // to 42200.
  const set: TileSet = {
    boundingVolumeData: [boxOf(0, last), ...bays.map((_, bay) => boxOf(bay, Math.min(bay + 1, last)))],
    root: { boundingVolume: boxOf(0, last), children },
  }
  const text = (value: unknown) => new TextEncoder().encode(JSON.stringify(value))
  tiles[TILE_SET] = text(set)
  // Taken from the fine models, because the ids in coarse tiles carry a prefix that matches no
  // shape.
  const measures = Object.fromEntries(Object.entries(fine).map(([form, model]) => [`${form}.json`, text(model)]))
  yield
  return {
    content: {
      structure: { id: 'hall', index: index + 10, name: 'Sample hall', type: 'tCompound', version: 1, subShapes },
    },
    tiles,
    archives: { measures: zipSync(measures) },
  }
}

export const sampleHall = (): TiledModel => atOnce(hallInSteps())
