import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { EditorEvents } from '#editor/editor/events.ts'
import type { DialogPort } from '#editor/ports.ts'

/** What usually follows a command. Those that the editor doesn't offer are left out. */
const followers: Readonly<Record<string, readonly string[]>> = {
  drawBeam: ['columnPositionDimension', 'wallColumnPositionAnno'],
  calculationFileImport: ['computedBookMerge', 'calculationFileUpdate', 'fullFloorColumn'],
  calculationFileUpdate: ['computedBookMerge', 'fullFloorColumn'],
  computedBookMerge: ['fullFloorColumn'],
  columnMerge: ['wallColumnNumber', 'columnPositionDimension'],
  columnPositionDimension: ['columnMerge'],
  wallColumnPositionAnno: ['columnMerge', 'wallColumnNumber'],
  wallColumnNumber: ['anyWallColumn'],
  anyWallColumn: ['wallHoopDimension', 'fillColumnTable'],
  hoopBarLayout: ['drawMuscelCamp', 'drawTensionBars'],
  stirrup: ['drawMuscelCamp', 'drawTensionBars'],
  clickStirrup: ['drawMuscelCamp', 'drawTensionBars'],
  drawMuscelCamp: ['drawTensionBars'],
  drawPillarTable: ['fillColumnTable'],
  fillColumnTable: ['centerTable', 'labelToggle'],
  fullFloorColumn: ['centerTable', 'labelToggle'],
}

export const RECOMMENDATION = 'structureRecommendation'
const SHOWN = 8000

interface RecommendingEditor {
  readonly drawing: DbDrawing
  readonly events: Pick<EditorEvents, 'activeCmdChanged'>
  readonly hasActiveCmd: boolean
  readonly dialogs?: DialogPort
  isAllowedCmd(name: string): boolean
  triggerCmd(name: string): unknown
}

/** Completes with the command that the user chooses, or with nothing once the offer is gone. A new one replaces the last. */
export function showRecommend(
  dialogs: DialogPort,
  commands: readonly string[],
  options: { autoHideDelay?: number } = {},
): Promise<string | null> {
  return new Promise((resolve) => {
    let chosen: string | null = null
    dialogs.showDialog(RECOMMENDATION, { commands, ...options }, (event, payload) => {
      if (event === 'select') chosen = payload as string
      if (event === 'closed') resolve(chosen)
    })
  })
}

/** Once a command has ended that stored something, those that usually follow it are offered for a while. */
export function recommendNext(editor: RecommendingEditor): () => void {
  const { drawing, events, dialogs } = editor
  const lastStep = () => drawing.operationHistory.actions.at(-1)
  let running: { cmd: string; before: unknown } | undefined
  let isOver = false

  const offer = async (cmd: string) => {
    const commands = (followers[cmd] ?? []).filter((name) => editor.isAllowedCmd(name))
    if (!dialogs || !commands.length) return
    const chosen = await showRecommend(dialogs, commands, { autoHideDelay: SHOWN })
    if (chosen && !isOver) editor.triggerCmd(chosen)
  }
  const unlisten = events.activeCmdChanged.addEventListener((spec) => {
    if (spec) {
      if (running?.cmd !== spec.cmd) running = { cmd: spec.cmd, before: lastStep() }
      return
    }
    // One that begins again is still at work.
    setTimeout(() => {
      if (isOver || editor.hasActiveCmd || !running) return
      const { cmd, before } = running
      running = undefined
      if (lastStep() && lastStep() !== before) void offer(cmd)
    })
  })
  return () => {
    isOver = true
    unlisten()
    dialogs?.closeDialog(RECOMMENDATION)
  }
}
