/*
 * Runs the valve assembly command with one difference: the form starts with the group of pipe
 * fittings.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { type ValveChoice, valveChoice } from '../valve/symbolGroups.ts'
import ValveAssemblyCmd from '../valve/valveAssemblyCmd.ts'
import { ValveAssemblyJig } from '../valve/valveAssemblyJig.ts'

const FITTINGS = '管道附件'

class PipeAttachmentsJig extends ValveAssemblyJig {
  /**
   * Mapping makes a changed copy of the group field. The list valveChoice is shared with other
   * commands and must stay as it is.
   */
  override readonly fields: readonly ParamField<ValveChoice>[] = valveChoice.map((field) =>
    field.field === 'group' ? { ...field, default: FITTINGS } : field,
  )
}

/** Fittings on pipes. They are placed and exchanged like valves. */
export default class PipeAttachmentsCmd extends ValveAssemblyCmd {
  override initJig(attrs: this['attrs']) {
    return new PipeAttachmentsJig(attrs)
  }
}
