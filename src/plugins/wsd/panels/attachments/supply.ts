/*
 * Describes what is asked for when taps and showers are placed, and which system symbols go with
 * their plane symbols. The defaults come from the first row of the supply table. The panel reads
 * the library through initJLattachments, whose result wraps the two lists of system symbols, so
 * that the panel needs to know nothing of showers.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { amount, heightField, symbolField } from '../../../shared/objects/fields.ts'
import { supplyRows, valuesOfRow } from '../fixtures/fixtureTable.ts'
import { symbolsInFolder } from '../../../shared/symbols/symbolsInFolder.ts'
import type { AttachmentSymbols, ChosenSymbols, Named } from './attachmentSymbols.ts'

/** Where the height comes from. */
export const DimensionMode = { typed: '0', pipe: '1' } as const

/**
 * The symbol identifiers come from ChosenSymbols; the rest are the values typed or chosen in the
 * fields.
 */
export interface JLattachmentsParams extends ChosenSymbols {
  /** Litres a second. */
  flow: number
  /** Fixture units. */
  equivalent: number
  scale: number
  /**
   * One of the values of DimensionMode, thus the text '0' or '1' and not a number.
   */
  dimensionMode: (typeof DimensionMode)[keyof typeof DimensionMode]
  /** Metres; it counts when the pipe doesn't give it. */
  height: number
}

const FOLDER = '给水附件'
/**
 * The first row of the table gives the default flow and fixture units, so reordering the table
 * changes them.
 */
const usual = valuesOfRow(supplyRows[0])

/** What the command that places taps and showers asks for. */
export const JLattachmentsFields: readonly ParamField<JLattachmentsParams>[] = [
  symbolField('wsd', FOLDER),
  { ...symbolField('wsd', FOLDER), field: 'sysId', message: 'wsd.attachment.system', default: undefined },
  amount('equivalent', 'wsd.object.equivalent', { default: usual.equivalent, step: 0.5 }),
  amount('flow', 'wsd.object.flow', { default: usual.flow, unit: 'L/s', step: 0.1 }),
  amount('scale', 'word.scale', { default: 100, min: 1, max: 10_000 }),
  {
    ...{ field: 'dimensionMode', message: 'wsd.attachment.heightFrom', kind: 'select', default: DimensionMode.typed },
    options: [
      { value: DimensionMode.typed, message: 'wsd.attachment.typed' },
      { value: DimensionMode.pipe, message: 'wsd.attachment.pipe' },
    ],
  },
  {
    ...{ ...heightField, field: 'height', default: 1 },
    // With the height taken from the pipe, the field for typing it doesn't apply.
    when: ({ dimensionMode }) => dimensionMode !== DimensionMode.pipe,
  },
]

/**
 * The two lists are kept apart because offeredSymbols hands out one or the other, never a mixture.
 */
export interface JLsystemSymbols<T extends Named = Named> {
  showers: readonly T[]
  commonSystem: readonly T[]
}

/** System symbols are called after what they show. Where none is, the chosen one stays. */
export function updateSystemSymbol(
  plane: Named,
  { showers, commonSystem }: JLsystemSymbols,
  chosen?: string,
): string | undefined {
  const { description: name } = plane
  // Showers are searched first, and the first match wins: 水龙头 finds 水龙头系统. The check of the name
  // matters, since every text includes an empty one and the first symbol would match.
  const own = name && [...showers, ...commonSystem].find(({ description = '' }) => description.includes(name))
  return own ? own.id : chosen
}

/** Showers give way to showers only. */
export function offeredSymbols<T extends Named>({ showers, commonSystem }: JLsystemSymbols<T>, chosen?: string) {
  // The chosen symbol decides, not the plane symbol. With nothing chosen, or one that is in
  // neither list, the common symbols are offered.
  return showers.some(({ id }) => id === chosen) ? showers : commonSystem
}

/**
 * The three folders are read at the same time; if one of them fails, the whole promise is
 * rejected.
 */
export async function initJLattachments(drawing: DbDrawing): Promise<AttachmentSymbols> {
  const [planes, showers, commonSystem] = await Promise.all([
    symbolsInFolder('wsd', drawing, FOLDER, '平面'),
    symbolsInFolder('wsd', drawing, FOLDER, '系统', '淋浴头'),
    symbolsInFolder('wsd', drawing, FOLDER, '系统', '通用系统'),
  ])
  const systems = { showers, commonSystem }
  return {
    planes,
    // The chosen one is passed on because it is the answer when no name matches.
    systemOf: (plane, chosen) => updateSystemSymbol(plane, systems, chosen),
    // The plane symbol plays no part here, unlike for drainage.
    offered: (_plane, chosen) => offeredSymbols(systems, chosen),
  }
}
