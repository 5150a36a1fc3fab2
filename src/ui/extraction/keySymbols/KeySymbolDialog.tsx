/*
 * Shows the levels of key symbols and the symbols of the chosen level, and lets the user add,
 * rename and delete levels and add or remove symbols. Levels load when the dialog mounts; the
 * symbols load again whenever the id of the shown level changes. An edit sends its request first
 * and changes the local state only after that succeeds, so a failure is told and leaves the lists
 * as they were. New symbols come from the drawing's current selection, and each stored one is
 * drawn as a small picture.
 */
import { Button } from 'antd'
import { useCallback, useEffect, useState } from 'react'
import { tell } from '#common/program/notify.ts'
import { extractionEndpoints, type KeySymbolLevel, type StoredKeySymbol } from '#common/protocol/extraction.ts'
import { drawPreview } from '#database/entities/block/previewImage.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import { useKit, useText } from '../../kit/context.ts'
import { DialogFrame } from '../../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../../kit/dialogs/DialogHost.tsx'
import { Icon } from '../../kit/fields/Icon.tsx'
import { themes } from '../../kit/theme.ts'
import { request, tellFailure } from '../excel/exportWorkbook.ts'
import { readSymbol, symbolOf } from './find.ts'
import { entityOf } from './similar.ts'

interface Inputs {
  editor: VelmoraEditor2d
}

declare module '#common/feature.ts' {
  interface PanelInputs {
    'key-dimension-config-dialog': Inputs
  }
}

const SIZE = { width: 60, height: 60, background: themes.dark.canvas }

/** The symbols by which key dimensions are told, in levels. Nothing is listed that the server hasn't kept. */
export default function KeySymbolDialog({ dialog, editor }: DialogContentProps<Inputs>) {
  const text = useText()
  const { dialogs } = useKit()
  const { drawing } = editor
  const [levels, setLevels] = useState<KeySymbolLevel[]>([])
  const [present, setPresent] = useState('')
  const [symbols, setSymbols] = useState<StoredKeySymbol[]>([])
  const label = (id: string, values?: Record<string, string>) => text(`dialog.keySymbolConfig.${id}`, values)
  // Falls back to the first level when the chosen id matches none, as before any choice or after
  // the chosen level was deleted. With no levels at all it is undefined, and the buttons that need
  // a level are disabled or not rendered.
  const level = levels.find(({ id }) => id === present) ?? levels[0]
  const levelId = level?.id

  // Runs a piece of work and tells the user of its failure instead of throwing. The empty
  // dependency list keeps its identity stable; the effects below depend on it and would otherwise
  // fetch again on every render.
  const tried = useCallback(async (work: () => Promise<void>, failed = 'dialog.exportConfig.notSaved') => {
    try {
      await work()
    } catch (error) {
      tellFailure(error, failed)
    }
  }, [])
  useEffect(() => {
    void tried(
      async () => setLevels(await request(extractionEndpoints.keySymbolLevels, {})),
      'dialog.exportConfig.notLoaded',
    )
  }, [tried])
  useEffect(() => {
    // Empties the cards at once so that those of the former level don't stand under the new one
    // while its request runs.
    setSymbols([])
    if (!levelId) return
    let isWanted = true
    void tried(async () => {
      const found = await request(extractionEndpoints.keySymbols, { query: { symbolLevelId: levelId } })
      if (isWanted) setSymbols(found)
    }, 'dialog.exportConfig.notLoaded')
    // Marks the running request as outdated when the level changes or the dialog unmounts, so a
    // late answer can't replace the symbols of the newer level.
    return () => {
      isWanted = false
    }
  }, [levelId, tried])

  // `taken` leaves out the present name, so a rename may keep it; a new level passes undefined and
  // gets all names as taken.
  const askName = (titleIntlId: string, name: string | undefined, onSave: (name: string) => Promise<void>) =>
    dialogs.showDialog('name-dialog', {
      titleIntlId,
      name,
      taken: levels.map((one) => one.name).filter((one) => one !== name),
      onSave: (typed) => void tried(() => onSave(typed)),
    })
  const add = () =>
    askName('dialog.keySymbolConfig.newLevel', undefined, async (name) => {
      // The endpoint takes and returns a list; the first of the returned levels becomes the chosen
      // one, by the id in the answer.
      const made = await request(extractionEndpoints.addKeySymbolLevels, { body: [{ name }] })
      setLevels((known) => [...known, ...made])
      setPresent(made[0].id)
    })
  const rename = () =>
    askName('dialog.keySymbolConfig.rename', level.name, async (name) => {
      await request(extractionEndpoints.renameKeySymbolLevels, { body: [{ id: level.id, name }] })
      setLevels((known) => known.map((one) => (one.id === level.id ? { ...one, name } : one)))
    })
  const remove = () =>
    dialogs.showDialog(
      'confirm-dialog',
      { title: text('tips.warning'), message: label('deleteQuestion', { name: level.name }) },
      (event) => {
        // Closing the question in another way than by confirming deletes nothing.
        if (event !== 'confirm') return
        void tried(async () => {
          await request(extractionEndpoints.deleteKeySymbolLevels, { body: [level.id] })
          setLevels((known) => known.filter(({ id }) => id !== level.id))
        })
      },
    )

  const addSymbol = () => {
    const symbol = symbolOf(drawing.selectSet.data)
    if (!symbol) {
      tell('dialog.keySymbolConfig.selectFirst', {}, 'info')
      return
    }
    // The type travels in its own field and the rest as JSON, which is how `readSymbol` puts the
    // two together again.
    const { type: symbolType, ...content } = symbol
    void tried(async () => {
      const body = { symbolLevelId: level.id, symbolType, symbolJson: JSON.stringify(content) }
      const made = await request(extractionEndpoints.addKeySymbol, { body })
      setSymbols((known) => [...known, made])
    })
  }
  const removeSymbol = (id: string) =>
    tried(async () => {
      await request(extractionEndpoints.deleteKeySymbols, { body: [id] })
      setSymbols((known) => known.filter((one) => one.id !== id))
    })
  // Builds temporary entities from the stored records and draws them into a picture; this happens
  // for each card on every render.
  const pictureOf = (symbol: StoredKeySymbol) =>
    drawPreview(
      drawing,
      readSymbol(symbol).imgSrc.map((record) => entityOf(drawing, record)),
      SIZE,
    )

  return (
    <DialogFrame
      dialog={dialog}
      name="key-symbols"
      header={{ titleIntlId: 'dialog.keySymbolConfig.title' }}
      footer={false}
      width={480}
    >
      <div className="extraction-tools">
        <Button size="small" onClick={add}>
          {label('newLevel')}
        </Button>
        <Button size="small" disabled={!level} onClick={rename}>
          {label('rename')}
        </Button>
        <Button size="small" disabled={!level} onClick={remove}>
          {text('dialog.exportConfig.delete')}
        </Button>
      </div>
      {level ? (
        <div className="key-symbols">
          <nav aria-label={label('levels')}>
            {levels.map(({ id, name }) => (
              <button
                key={id}
                type="button"
                aria-pressed={id === level.id}
                className={id === level.id ? 'chosen' : ''}
                onClick={() => setPresent(id)}
              >
                {name}
              </button>
            ))}
          </nav>
          <div>
            <div className="key-symbol-cards">
              {symbols.map((symbol) => (
                <figure key={symbol.id}>
                  <img src={pictureOf(symbol)} alt={label(symbol.symbolType)} width={60} height={60} />
                  <figcaption>{label(symbol.symbolType)}</figcaption>
                  <button
                    type="button"
                    className="remove-symbol"
                    aria-label={label('removeSymbol')}
                    onClick={() => removeSymbol(symbol.id)}
                  >
                    <Icon name="close" size={16} />
                  </button>
                </figure>
              ))}
            </div>
            <Button size="small" onClick={addSymbol}>
              {label('addSymbol')}
            </Button>
          </div>
        </div>
      ) : (
        <p className="extraction-empty">{label('none')}</p>
      )}
    </DialogFrame>
  )
}
