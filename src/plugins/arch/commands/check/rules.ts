/*
 * Turns the entities of a chosen area into questions for the checking service. identifyArea runs
 * three checks over the same list: escape routes work on areas made by prepareEntities and
 * initArea, while lifts and stairs are picked from the list as it is. Each check writes its
 * measures in metres into a prompt.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import type { ElevatorProps } from '../../objects/elevator/geoElevator.ts'
import type { DoubleRunProps } from '../../objects/stairs/doubleRun/geoDoubleRunStair.ts'
import { ArchObjectNameEnum, ArchType } from '../../shared/names.ts'
import { type AreaInfo, initArea, prepareEntities } from './areas.ts'
import { longestWay } from './routes/visibility.ts'

/** What the service is asked. It reads Chinese, whatever the language of the page. */
export interface RuleItem {
  prompt: string
  /** Where a finding points to. */
  point: Point
  /**
   * One of three values set below: 疏散距离, 电梯 or 踏步楼梯.
   */
  ruleType: string
}

export interface AreaResult {
  items: RuleItem[]
  name: string
}

/** Metres with two decimals. */
export const format2 = (millimetres: number): string => (millimetres / 1000).toFixed(2)

export const checkEscapeRoute = (areas: readonly AreaInfo[]): RuleItem[] =>
  areas.map((area) => {
    // Undefined means no door, or an outline of fewer than three corners. A way of 0 is a real
    // answer and is printed as 0.00, hence the comparison with undefined below.
    const way = longestWay(area, area.cores)
    const parts = [
      `区域类型: ${area.kind}`,
      ...(area.name ? [`区域名称: ${area.name}`] : []),
      way === undefined ? '没有疏散门' : `最远点至疏散门的疏散距离: ${format2(way)} 米`,
    ]
    return { prompt: parts.join(', '), point: area.place, ruleType: '疏散距离' }
  })

/**
 * P is the caller's word for the shape of the props; nothing checks it. Blocks are not opened
 * here.
 */
const placed = <P>(entities: readonly DbEntity[], typeName: string) =>
  entities
    .filter((entity) => entity.typeName === typeName)
    .map(({ attrs }) => ({ props: attrs.customedProps as P, point: { x: attrs.position.x, y: attrs.position.y } }))

export const checkElevator = (entities: readonly DbEntity[]): RuleItem[] =>
  placed<ElevatorProps>(entities, ArchObjectNameEnum.Elevator).map(({ props, point }) => ({
    prompt: `电梯轿厢宽度: ${format2(props.elevatorWidth)} 米, 轿厢深度: ${format2(props.elevatorDepth)} 米, 电梯门宽度: ${format2(props.doorWidth)} 米`,
    point,
    ruleType: '电梯',
  }))

/**
 * The number of steps is a count, so it does not go through format2.
 */
export const checkDoubleRunStair = (entities: readonly DbEntity[]): RuleItem[] =>
  placed<DoubleRunProps>(entities, ArchType.DOUBLE_RUN_STAIR).map(({ props, point }) => ({
    prompt: `踏步宽度: ${format2(props.stepWidth)} 米, 踏步高度: ${format2(props.stepHeight)}米, 踏步数量: ${props.stepSum}`,
    point,
    ruleType: '踏步楼梯',
  }))

export const identifyArea = (drawing: DbDrawing, entities: readonly DbEntity[], number: number): AreaResult => ({
  items: [
    ...checkEscapeRoute(initArea(drawing, prepareEntities(drawing, entities))),
    ...checkElevator(entities),
    ...checkDoubleRunStair(entities),
  ],
  name: `区块: ${number}`,
})
