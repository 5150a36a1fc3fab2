import type { DbObject } from '#database/core/objects/object.ts'
import type { HostWall } from '../../shared/contacts.ts'
import type { NumberSettingParams } from '../../shared/numberSetting.ts'
import { ArchType } from '../../shared/names.ts'
import { doorWindowTypes } from '../../shared/openingKinds.ts'

export type SpecialDoor = '' | 'mainDoor' | 'openFan' | 'trapezoidalWindow' | 'rectangularBayWindow'
export type BayKind = 'trapezoidalWindow' | 'rectangularBayWindow'

/** Lines across an opening: in the middle of its wall, on the side that it faces, on the other one, or on both. */
export interface DoorwayParam {
  posType: 'middle' | 'inside' | 'outside' | 'double'
  /** Beyond the face of the wall. */
  offset?: number
}

/** What an opening stores besides its place. */
export interface OpeningParams {
  /** Its number, which its tags show. */
  tag: string
  /** A label of the library, such as "普通门". */
  type: string
  name: string
  width: number
  height: number
  sillHeight: number
  thresholdHeight: number
  bottomHeight?: number
  numberSettingParams: NumberSettingParams
  /** The number follows the size. */
  isAutoTag?: boolean
  wallId?: string | null
  specialDoor?: SpecialDoor
  /** The symbol from which the leaves of a special door are made. */
  symbolId?: string
  mainDoorWidth?: number
  openFanWidth?: number
  highWindow?: boolean
  holeType?: string
  holeDepth?: number
  doorwayParam?: DoorwayParam
  /** Of the view, in radians: tags stay readable in it. */
  twistAngle?: number
  drawingRatio?: number
}

export const defaultOpening = {
  tag: '',
  type: '普通门',
  name: doorWindowTypes.door as string,
  width: 900,
  height: 2100,
  sillHeight: 2100,
  thresholdHeight: 2100,
  numberSettingParams: { prefixStr: '', numberOrder: 'SIZE' },
} satisfies Partial<OpeningParams>

export const isBay = (kind: string | undefined): kind is BayKind =>
  kind === doorWindowTypes.trapezoidalWindow || kind === doorWindowTypes.rectangularBayWindow

export const isOpening = (object: unknown): boolean =>
  (object as DbObject | undefined)?.typeName === ArchType.DOOR_WINDOW

export const thicknessOf = ({ leftWidth, rightWidth }: HostWall): number => leftWidth + rightWidth
