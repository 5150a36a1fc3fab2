import type { ParamField } from '#common/program/paramFields.ts'
import { valveLibrary } from '../../objects/valve/valve.ts'

export interface ValveChoice {
  /** The folder of the library. */
  group: string
  symbolId: string
}

const groups = ['VALVE', 'EVALVE', '管道附件']
const symbolsOf = (folder: string): ParamField<ValveChoice> => ({
  ...{ field: 'symbolId', message: 'wsd.valve.symbol', kind: 'symbol', default: '' },
  ...{ library: { ...valveLibrary, folder }, when: ({ group }) => group === folder },
})

/** What may sit on the pipes of a plan, a folder at a time. */
export const valveChoice: readonly ParamField<ValveChoice>[] = [
  {
    ...{ field: 'group', message: 'wsd.valve.group', kind: 'select', default: 'VALVE' },
    options: groups.map((value) => ({ value, message: `wsd.valve.group.${value}` })),
  },
  ...groups.map(symbolsOf),
]
