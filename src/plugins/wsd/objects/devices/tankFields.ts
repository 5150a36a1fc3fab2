/*
 * Describes the panel rows of a septic tank in two lists: the values its volume is worked out
 * from, and its size in plan. They are kept apart because `DbPool` uses the first list to tell
 * whether an edit calls for new volumes.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { amount } from '../../../shared/objects/fields.ts'
import { defaultTank, type TankValues } from './septicTank.ts'

/**
 * Stops short of 100, because `tankVolumes` divides by the dry share of the old sludge, which
 * would then be zero.
 */
const percent = { min: 0, max: 99.9, unit: '%' }

/** From which it follows how much a septic tank has to hold. */
export const tankFields: readonly ParamField<TankValues>[] = [
  amount('m', 'wsd.pool.m', { default: defaultTank.m }),
  amount('bf', 'wsd.pool.bf', { default: defaultTank.bf, max: 1, step: 0.1 }),
  amount('qw', 'wsd.pool.qw', { default: defaultTank.qw, unit: 'L' }),
  amount('tw', 'wsd.pool.tw', { default: defaultTank.tw, unit: 'h' }),
  amount('qn', 'wsd.pool.qn', { default: defaultTank.qn, unit: 'L', step: 0.1 }),
  amount('tn', 'wsd.pool.tn', { default: defaultTank.tn, unit: 'd' }),
  amount('bx', 'wsd.pool.bx', { ...percent, default: defaultTank.bx }),
  amount('bn', 'wsd.pool.bn', { ...percent, default: defaultTank.bn }),
  amount('Ms', 'wsd.pool.Ms', { default: defaultTank.Ms, max: 1, step: 0.1 }),
]

export interface TankSize {
  /** In plan. */
  length: number
  width: number
}

/**
 * Shared with the corner grip of `DbPool`, so dragging and typing have the same lower limit.
 */
export const SMALLEST = 100
const size = { min: SMALLEST, max: 100_000, unit: 'mm' }
export const tankSizeFields: readonly ParamField<TankSize>[] = [
  amount('length', 'wsd.pool.length', { ...size, default: 4000 }),
  amount('width', 'wsd.pool.width', { ...size, default: 2000 }),
]
