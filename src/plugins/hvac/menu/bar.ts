import type { Tool, ToolItem } from '#common/program/bars.ts'

/** The groups of the bar from top to bottom. */
const GROUPS = { ducts: 1, fittings: 2, inDucts: 3, pipes: 4, units: 5, labels: 6, settings: 30 }

/**
 * Puts a command into its group: `tools: [hvacTool('ducts', 'drawAirDuct', { leads: true })]`. The one that leads is the
 * face of its group; the others are behind it.
 */
export const hvacTool = (
  group: keyof typeof GROUPS,
  cmd: string,
  { leads, subType, ...item }: ToolItem & { leads?: boolean; subType?: string } = {},
): Tool => ({
  place: 'left.hvac',
  order: GROUPS[group],
  leads,
  item: { action: { cmd, ...(subType && { subType }) }, ...item },
})
