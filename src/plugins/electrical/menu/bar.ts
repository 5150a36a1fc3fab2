import type { Tool, ToolItem } from '#common/program/bars.ts'

/** The groups of the electrical bar from top to bottom. */
const GROUPS = { wires: 1, devices: 2, trays: 3, cabinets: 4, calculators: 5, settings: 30 }

/**
 * Puts a command into its group: `tools: [electricTool('wires', 'planeWiring', { leads: true })]`. The one that leads
 * is the face of its group; the others are behind it.
 */
export const electricTool = (
  group: keyof typeof GROUPS,
  cmd: string,
  { leads, subType, ...item }: ToolItem & { leads?: boolean; subType?: string } = {},
): Tool => ({
  place: 'left.arch-electric',
  order: GROUPS[group],
  leads,
  item: { action: { cmd, ...(subType && { subType }) }, ...item },
})
