/*
 * Registers three column commands with their keys, tools, icons and texts, together with the panel
 * of the merge command. Commands and panel are given as functions that import their modules, so
 * their code loads on demand. Once a drawing has been rendered, a follower is imported as well and
 * added to that drawing.
 */
import { feature } from '#common/feature.ts'
import { modelCmd } from '#plugins/shared/sheets/modelCmd.ts'
import { structureTool } from '../../menu/bar.ts'
import { StructureDlgKeyEnum } from '../../names.ts'
import { messages } from './messages.ts'

export default feature({
  commands: [
    { name: 'wallColumnNumber', keys: ['BHTD'], cmd: modelCmd(() => import('./numbers/wallColumnNumberDragCmd.ts')) },
    { name: 'columnMerge', keys: ['ZGB'], cmd: modelCmd(() => import('./merge/columnMergeCmd.ts')) },
    {
      name: 'columnPositionDimension',
      keys: ['ZDW'],
      cmd: modelCmd(() => import('./position/columnPositionDimensionCmd.ts')),
    },
  ],
  panels: { [StructureDlgKeyEnum.COLUMN_MERGE_NUMBER]: () => import('./merge/ColumnMergePanel.tsx') },
  tools: [
    structureTool('columns', 'columnMerge', { leads: true }),
    structureTool('columns', 'wallColumnNumber'),
    structureTool('dimensions', 'columnPositionDimension'),
  ],
  icons: {
    columnMerge: 'M3.5 13.5h7v7h-7zM10.5 13.5 15 9h6M16 3.5v4M14.5 4.5 16 3.5M19 3.5v4M14 14h6M14 17.5h6',
    wallColumnNumber: 'M3.5 14.5h6v6h-6zM9.5 14.5 14 10h7M15 7h4M17 13v7m-2.5-2.5L17 20l2.5-2.5',
    columnPositionDimension: 'M8 9h11v11H8zM8 4h11M8 2.5v3M19 2.5v3M13.5 2.5V21',
  },
  messages,
  mount({ drawing, events }) {
    const follow = async () => {
      const { followColumns } = await import('./numbers/followColumns.ts')
      // The drawing has this follower only after the import has resolved; a column changed before
      // that goes by without it.
      drawing.followers.add(followColumns, 'notes')
    }
    // It brings much along, and nobody changes a column before he sees it.
    events.drawingRenderCompleted.onceEventListener(() => void follow())
  },
})
