/*
 * Describes the fields of the hydrant panel, the record they fill and the usual cabinet sizes. The
 * arrangement decides which distances are asked for, through the when of their rows. The sizes
 * serve both as options here and as the table in which changeCabinet looks up width and height.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { hydrantRows } from '../../objects/devices/hydrant.ts'
import { amount } from '../../../shared/objects/fields.ts'
import { placedRows } from './placedRows.ts'

/**
 * Each value also ends a message key, such as wsd.hydrant.alongPipe, so a new arrangement needs
 * its text too.
 */
export const HydrantArrangement = {
  anywhere: 'anywhere',
  alongPipe: 'alongPipe',
  fixedDistance: 'fixedDistance',
} as const
export type HydrantArrangement = (typeof HydrantArrangement)[keyof typeof HydrantArrangement]

export interface HydrantLayout {
  arrangeType: HydrantArrangement
  symbol?: { id: string; description?: string }
  type: string
  /** One of the usual ones; empty for any other. */
  size: string
  width: number
  height: number
  /** Metres. */
  protectionRadius: number
  /** Metres. */
  distanceToPipe: number
  /**
   * Millimetres, unlike distanceToPipe; asked for with alongPipe and fixedDistance.
   */
  distanceToWall: number
}

/**
 * The label is made from the numbers, so the two cannot disagree: 650 and 200 give '650×200'. The
 * sign is ×, not the letter x, and changeCabinet compares whole strings, so the default size below
 * must be spelled the same way.
 */
const cabinet = (width: number, height: number) => ({ size: `${width}×${height}`, width, height })
export const hydrantSizes = [
  cabinet(650, 200),
  cabinet(650, 240),
  cabinet(700, 200),
  cabinet(700, 240),
  cabinet(750, 240),
]
/**
 * The first one is the default.
 */
const models = ['SN65', 'SNZ65', 'SNJ65', 'SNW65', 'SNSS65']
const isAlongLine = ({ arrangeType }: HydrantLayout) => arrangeType !== HydrantArrangement.anywhere

export const hydrantFields: readonly ParamField<HydrantLayout>[] = [
  {
    ...{ field: 'arrangeType', message: 'wsd.outside.way', kind: 'select', default: HydrantArrangement.anywhere },
    options: Object.values(HydrantArrangement).map((value) => ({ value, message: `wsd.hydrant.${value}` })),
  },
  {
    ...{ field: 'type', message: 'wsd.extinguisher.model', kind: 'select', default: models[0] },
    options: models.map((value) => ({ value })),
  },
  {
    ...{ field: 'size', message: 'wsd.hydrant.size', kind: 'select', default: '700×240' },
    options: [...hydrantSizes.map(({ size: value }) => ({ value })), { value: '', message: 'wsd.outside.own' }],
  },
  ...placedRows<HydrantLayout>(hydrantRows, 'width', 'height'),
  amount('protectionRadius', 'wsd.outside.radius', { default: 25, max: 1000, unit: 'm' }) as ParamField<HydrantLayout>,
  {
    ...{ field: 'distanceToPipe', message: 'wsd.outside.distance', kind: 'number', default: 25, min: 0.1, max: 1000 },
    ...{ unit: 'm', when: ({ arrangeType }) => arrangeType === HydrantArrangement.fixedDistance },
  },
  {
    ...{ field: 'distanceToWall', message: 'wsd.hydrant.gap', kind: 'number', default: 0, min: 0, max: 10_000 },
    ...{ unit: 'mm', when: isAlongLine },
  },
]
