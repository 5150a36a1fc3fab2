/*
 * Fills a new drawing on a test server with the generated building. Ids are reserved first, `add`
 * turns each object into a create item with the next free id, and `flush` commits the collected
 * items as one batch. Text style, layers and blocks come before the rooms, because the rooms refer
 * to their ids.
 */
import { batchEndpoints } from '#common/protocol/batches.ts'
import { buildId } from '#common/ids.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import type { BatchItem, StoredRecord } from '#common/protocol/records.ts'
import { randoms } from '#testing/randoms.ts'
import type { TestObject, TestServer } from '#testing/server.ts'
import { blockContent, building, ENTITIES_PER_BLOCK } from './building.ts'

const LAYERS = 40
const BLOCKS = 12
/** Objects in one batch on their way to the server. */
const BATCH_SIZE = 25_000

/** Stores the building on the server, as an import would. The same size always gives the same drawing. */
export async function storeBuilding(server: TestServer, objects: number): Promise<string> {
  const random = randoms(objects)
  const { id } = await server.newDrawing()
  let items: BatchItem[] = []
  let free: number[] = []
  const flush = async () => {
    const { status, body } = await server.commit(id, items)
    if (status !== 200) throw new Error(`The drawing was refused: ${JSON.stringify(body)}`)
    items = []
  }
  // This replaces the list of free ids, so the earlier ones should be used up before it is called
  // again.
  const reserve = async (num: number) => {
    free = (await server.ask(batchEndpoints.nextIds, { body: { drawingId: id, num } })).body.result
  }
  const add = ({ typeName, ...attrs }: TestObject): string => {
    const type = TypeEnum[typeName]
    // The order of the spreads matters: attributes may name another parent than the drawing, but
    // can't replace the new id.
    const payload: StoredRecord = { parent_id: id, ...attrs, id: buildId(type, id, free.shift() as number) }
    items.push({ action: 'create', type, payload })
    return payload.id
  }

  // One style, 40 layers and 12 blocks with 20 entities each: 1 + 40 + 12 × 21 = 293 ids.
  await reserve(1 + LAYERS + BLOCKS * (1 + ENTITIES_PER_BLOCK))
  const styleId = add({
    typeName: 'textStyle',
    name: 'Standard',
    standard: true,
    current: true,
    fileName: 'txt.shx',
    widthFactor: 1,
  })
  const layerIds = Array.from({ length: LAYERS }, (_, i) =>
    add({
      typeName: 'layer',
      name: `Layer ${i + 1}`,
      color: String(1 + (i % 9)),
      lineType: i % 10 === 9 ? 'DASHED' : 'Continuous',
      lineWeight: -3,
      visible: true,
    }),
  )
  const blockIds = Array.from({ length: BLOCKS }, (_, i) => {
    const extractId = add({ typeName: 'extract', name: `Block ${i + 1}` })
    for (const record of blockContent(random)) add({ ...record, parent_id: extractId, layerId: layerIds[0] })
    return extractId
  })
  await reserve(objects)
  for (const record of building(random, objects, blockIds, styleId)) {
    const layerId = layerIds[Math.floor(random(0, LAYERS))]
    add({ layerId, color: 'ByLayer', lineType: 'ByLayer', lineWeight: -1, ...record })
    // The 293 items from above travel in the first batch, so 100,000 objects make four full
    // batches and a last one of 293.
    if (items.length === BATCH_SIZE) await flush()
  }
  await flush()
  return id
}
