/*
 * Renders a dropdown that lists the stored symbol levels and, last, an entry for setting them up.
 * Opening it fetches the levels; choosing one fetches that level's symbols, parses them and lets
 * the engine check the matching rows, whose count is then told to the user. The last entry opens
 * the configuration dialog instead.
 */
import { Button, Dropdown } from 'antd'
import { useState } from 'react'
import { tell } from '#common/program/notify.ts'
import { extractionEndpoints, type KeySymbolLevel } from '#common/protocol/extraction.ts'
import { useKit, useText } from '../../kit/context.ts'
import { withLoading } from '../../kit/state/withLoading.ts'
import { request, tellFailure } from '../excel/exportWorkbook.ts'
import type { ExtractionInputs } from '../openExtraction.ts'
import { readSymbol } from './find.ts'

/**
 * Shares the menu's key space with the level ids, so it must not equal one of them.
 */
const SETTINGS = '+'

/** Checks the rows beside which the symbols of a level stand. */
export function KeyDimensionMenu({ editor, engine }: ExtractionInputs) {
  const text = useText()
  const { dialogs } = useKit()
  const [levels, setLevels] = useState<KeySymbolLevel[]>([])
  // Runs at each opening, so changes made in the dialog show up; after a failure the levels of the
  // last load stay.
  const load = async () => {
    try {
      setLevels(await request(extractionEndpoints.keySymbolLevels, {}))
    } catch (error) {
      tellFailure(error, 'dialog.exportConfig.notLoaded')
    }
  }
  const check = async (symbolLevelId: string) => {
    try {
      const stored = await withLoading(request(extractionEndpoints.keySymbols, { query: { symbolLevelId } }))
      const count = engine.checkKeyDimensions(stored.map(readSymbol))
      tell('dialog.keySymbolConfig.found', { count }, count ? 'success' : 'info')
    } catch (error) {
      tellFailure(error, 'dialog.exportConfig.notLoaded')
    }
  }
  return (
    <Dropdown
      trigger={['click']}
      onOpenChange={(isOpen) => isOpen && void load()}
      menu={{
        items: [
          ...levels.map(({ id, name }) => ({ key: id, label: name })),
          ...(levels.length ? [{ type: 'divider' as const }] : []),
          { key: SETTINGS, label: text('dialog.keySymbolConfig.setUp') },
        ],
        onClick: ({ key }) => {
          if (key === SETTINGS) dialogs.showDialog('key-dimension-config-dialog', { editor })
          else void check(key)
        },
      }}
    >
      <Button size="small">{text('dialog.keySymbolConfig.menu')}</Button>
    </Dropdown>
  )
}
