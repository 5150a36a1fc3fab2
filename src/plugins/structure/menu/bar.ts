import type { Tool, ToolItem } from '#common/program/bars.ts'

/** The groups of the structure bar from top to bottom. */
const GROUPS = { beams: 1, columns: 2, dimensions: 3, tables: 6, books: 7, tools: 8, settings: 30 }

/**
 * Puts a command into its group: `tools: [structureTool('bars', 'stirrup', { leads: true })]`. The one that leads is the
 * face of its group; the others are behind it.
 */
export const structureTool = (
  group: keyof typeof GROUPS,
  cmd: string,
  { leads, subType, ...item }: ToolItem & { leads?: boolean; subType?: string } = {},
): Tool => ({
  place: 'left.structure',
  order: GROUPS[group],
  leads,
  item: { action: { cmd, ...(subType && { subType }) }, ...item },
})
