import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { Point } from '#geometry/base/types.ts'

export interface CopiedRecord extends ObjectAttrs {
  typeName: string
}

/** Copied entities with everything that they name, under the names that all of it had. */
export interface CopyData {
  drawingId?: string
  entities: CopiedRecord[]
  /** Block definitions with their content. */
  extracts: CopiedRecord[]
  /** Layers, styles, patterns, line types, and what ties dimensions to entities. */
  tables: CopiedRecord[]
  /** That of texts which name none, for drawings that have no text style of their own. */
  standardTextStyle?: CopiedRecord
  /** Members of groups that were copied whole or in part. */
  groups: string[][]
  /** The point that goes where the user puts the copies. */
  pos?: Point
  silentModels: CopiedRecord[]
}

/** Identifiers of both kinds in JSON text, also in texts that hold JSON themselves. */
export const objectNames = (): RegExp => /(?<![\w:])\d+:[0-9a-f]{32}:\d+|(?<=")c\d+(?=\\*")/gi
const lineTypeNames = /linetype\w*\\*":\\*"([^"\\]+)/gi

/** What belongs to a drawing and not to what is drawn in it. */
const stays = new Set<string>([
  ObjectNameEnum.Drawing,
  ObjectNameEnum.Project,
  ObjectNameEnum.Layout,
  ObjectNameEnum.LayerGroup,
  ObjectNameEnum.Group,
  ObjectNameEnum.SortentsTable,
  ObjectNameEnum.Ucs,
  ObjectNameEnum.PlotSetting,
])

export const recordOf = (object: DbObject): CopiedRecord => {
  const record = { ...object.toJSON(), typeName: object.typeName }
  return object.id ? record : { ...record, cid: object.cid }
}

/** What disciplines have set for a text style. It names the style, and nothing names it. */
const settingsOf = (style: DbObject, { UDOs }: DbDrawing): DbObject[] =>
  UDOs.filter(({ attrs }) => attrs.properties?.textStyleId === style.selId)

export function getCopyDataFromEntities(
  entities: readonly DbEntity[],
  drawing: DbDrawing,
  basePoint?: Point,
): CopyData {
  const data: CopyData = {
    drawingId: drawing.id,
    entities: entities.map(recordOf),
    extracts: [],
    tables: [],
    groups: groupsOf(entities, drawing),
    ...(basePoint && { pos: { x: basePoint.x, y: basePoint.y } }),
    silentModels: [],
  }
  const known = new Set<unknown>()
  const follow = (records: readonly CopiedRecord[]): void => {
    const text = JSON.stringify(records)
    const named: CopiedRecord[] = []
    for (const name of new Set(text.match(objectNames()))) {
      const object = drawing.getObject(name)
      if (!object || known.has(object) || object instanceof DbEntity || stays.has(object.typeName)) continue
      known.add(object)
      const record = recordOf(object)
      named.push(record)
      if (object.typeName === ObjectNameEnum.Extract) data.extracts.push(record)
      else data.tables.push(record)
      if (object.typeName === ObjectNameEnum.TextStyle) data.tables.push(...settingsOf(object, drawing).map(recordOf))
    }
    const lineTypes = drawing.getLineTypeMap()
    for (const [, name] of text.matchAll(lineTypeNames)) {
      const found = lineTypes.get(name)
      if (!found || known.has(found)) continue
      known.add(found)
      const { id: _id, cid: _cid, parent_id: _parent, ...record } = found as unknown as ObjectAttrs
      named.push({ ...record, typeName: ObjectNameEnum.LineType })
      data.tables.push(named[named.length - 1])
    }
    if (named.length) follow(named)
  }
  follow(data.entities)
  const standard = drawing.getStandardTextStyle()
  if (standard && !known.has(standard)) {
    const isTaken = (entity: DbEntity) => ['', standard.selId].some((id) => entity.checkUsingTextStyle(id))
    if (entities.some(isTaken)) data.standardTextStyle = recordOf(standard)
  }
  return data
}

function groupsOf(entities: readonly DbEntity[], drawing: DbDrawing): string[][] {
  const members = new Map<DbObject, string[]>()
  for (const entity of entities)
    for (const group of drawing.getEntityParentGroups(entity)) {
      const names = members.get(group)
      if (names) names.push(entity.selId)
      else members.set(group, [entity.selId])
    }
  return [...members.values()]
}
