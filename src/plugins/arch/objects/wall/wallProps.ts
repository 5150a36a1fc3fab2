import type { DbObject } from '#database/core/objects/object.ts'
import type { Axis } from '#plugins/shared/joints/axis.ts'
import type { HostWall, WallProps } from '../../shared/contacts.ts'
import { MaterialNameEnum } from '../../shared/materials.ts'
import { ArchObjectNameEnum } from '../../shared/names.ts'

/** What a wall stores. */
export interface WallParams extends WallProps {
  leftInsulation?: boolean
  rightInsulation?: boolean
  leftInsulationWidth?: number
  rightInsulationWidth?: number
  wallHeight?: number
  purpose?: string
  fireproof?: string
  /** The user's own choice; whether the wall is filled depends on its material as well. */
  hatchVisible?: boolean
  hatchName?: string
  hatchColor?: string
  hatchDensity?: number
  /** Of the user's axes when it was drawn, in degrees: patterns lie along them. */
  hatchAngle?: number
  hatchLayerId?: string | null
}

/** What walls are for and how long they withstand fire; the words are stored. */
export const wallPurposes = ['exterior', 'interior', 'partition', 'parapet', 'retaining'] as const
export const fireRatings = ['none', '0.5h', '1h', '2h', '3h'] as const

/** A new wall, until its panel is told otherwise. */
export const defaultWall = {
  leftWidth: 100,
  rightWidth: 100,
  material: MaterialNameEnum.BRICK as string,
  drawingRatio: 100,
  leftInsulation: false,
  rightInsulation: false,
  leftInsulationWidth: 50,
  rightInsulationWidth: 50,
  wallHeight: 3000,
  purpose: 'interior',
  fireproof: 'none',
  hatchVisible: false,
  hatchName: 'SOLID',
  hatchColor: 'ByLayer',
  hatchDensity: 1,
} satisfies Partial<WallParams>

/** Taken over from one wall to another by the format painter. */
export const formattedKeys = [
  'leftWidth',
  'rightWidth',
  'leftInsulation',
  'leftInsulationWidth',
  'rightInsulation',
  'rightInsulationWidth',
  'wallHeight',
  'purpose',
  'material',
  'fireproof',
  'hatchVisible',
  'hatchName',
  'hatchColor',
  'hatchDensity',
  'drawingRatio',
] as const satisfies readonly (keyof WallParams)[]

/** A wall as the functions beside its class see it. */
export interface Wall extends HostWall {
  readonly customedProps: WallParams
  readonly axis: Axis
  needUpdateAnonymous: boolean
  takePlacement(): void
  /** Puts some parameters in place of the present ones. */
  write(changes: Partial<WallParams>): void
}

export const isWall = (object: unknown): object is Wall =>
  (object as DbObject | undefined)?.typeName === ArchObjectNameEnum.Wall
