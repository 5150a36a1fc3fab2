import type { ParamField } from '#common/program/paramFields.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { amount, symbolField } from '../../../shared/objects/fields.ts'
import { drainageRows, valuesOfRow } from '../fixtures/fixtureTable.ts'
import { symbolsInFolder } from '../../../shared/symbols/symbolsInFolder.ts'
import type { AttachmentSymbols, ChosenSymbols, Named } from './attachmentSymbols.ts'

export interface PLattachmentsParams extends ChosenSymbols {
  /** Litres a second. */
  flow: number
  /** Fixture units. */
  equivalent: number
  scale: number
}

const FOLDER = '排水附件'
const DRAINAGE_POINT = '排水点'
const usual = valuesOfRow(drainageRows[0])

/** What the command that places drains asks for. */
export const PLattachmentsFields: readonly ParamField<PLattachmentsParams>[] = [
  symbolField('wsd', FOLDER),
  { ...symbolField('wsd', FOLDER), field: 'sysId', message: 'wsd.attachment.system', default: undefined },
  amount('equivalent', 'wsd.object.equivalent', { default: usual.equivalent, step: 0.5 }),
  amount('flow', 'wsd.object.flow', { default: usual.flow, unit: 'L/s', step: 0.1 }),
  amount('scale', 'word.scale', { default: 100, min: 1, max: 10_000 }),
]

/** The system symbols for a plane symbol: those called after it come first. */
export function systemSymbolsOf<T extends Named>({ description: name }: Named, symbols: readonly T[]): readonly T[] {
  const isOwn = ({ description = '' }: Named) => !!name && description.includes(name)
  return [...symbols.filter(isOwn), ...symbols.filter((one) => !isOwn(one))]
}

/** A mere drainage point is shown by the plain outlet, which comes fifth, after the traps and drains. */
export const updateSystemSymbol = ({ description }: Named, symbols: readonly Named[]): string | undefined =>
  symbols.at(description === DRAINAGE_POINT ? 4 : 0)?.id

export async function initPLattachments(drawing: DbDrawing): Promise<AttachmentSymbols> {
  const [planes, systems] = await Promise.all([
    symbolsInFolder('wsd', drawing, FOLDER, '平面'),
    symbolsInFolder('wsd', drawing, FOLDER, DRAINAGE_POINT),
  ])
  return {
    planes,
    systemOf: (plane) => updateSystemSymbol(plane, systemSymbolsOf(plane, systems)),
    offered: (plane) => systemSymbolsOf(plane, systems),
  }
}
