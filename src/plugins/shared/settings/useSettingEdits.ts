import { useState } from 'react'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { writePath } from '#database/core/objects/properties.ts'
import type { LineTypeTable } from '#database/core/tables/lineTypeTables.ts'
import { useKit } from '#ui/kit/context.ts'

/** What a dialog has changed of a setting, by the path of each value. What others have changed meanwhile stays. */
export function useSettingEdits<T extends object>() {
  const [edits, setEdits] = useState<Readonly<Record<string, unknown>>>({})
  return {
    edits,
    isEdited: Object.keys(edits).length > 0,
    change: (path: string, value: unknown) => setEdits((known) => ({ ...known, [path]: value })),
    /** Writes into the copy that it is given. */
    withEdits(setting: T): T {
      for (const [path, value] of Object.entries(edits)) writePath(setting, path, value)
      return setting
    },
  }
}

/** Asks for a line type of the discipline, or for the continuous one. */
export function useLineTypeChooser(
  drawing: DbDrawing | undefined,
  table: LineTypeTable,
  change: (path: string, value: unknown) => void,
) {
  const { dialogs } = useKit()
  const lineTypeData = ['Continuous', ...table.keys()].map((name) => ({ attrs: { name } }))
  return (path: string, present: string): void => {
    if (!drawing) return
    dialogs.showDialog('line-type-dialog', {
      ...{ drawing, lineTypeData, choosedLineType: present, isShowByLayerOrBlock: false },
      onSave: (name) => change(path, name),
    })
  }
}
