import type { BarPlace, Tool } from '#common/bars.ts'

/** Tools of buildings that another discipline needs as well. What they draw lies on the layers of that discipline. */
export const borrowed =
  (place: BarPlace, subType: string) =>
  (key: string, intlId: string, order: number, commands: readonly string[]): Tool => ({
    ...{ place, order },
    item: {
      ...{ type: 'GROUP', key, intlId, icon: commands[0] },
      children: commands.map((cmd) => ({ action: { cmd, subType } })),
    },
  })
