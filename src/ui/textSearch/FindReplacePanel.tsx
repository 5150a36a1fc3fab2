/*
 * Draws the find and replace panel and keeps its whole state: the words, the ticked results, the
 * current result and the scroll position. Typing starts a search through the `search` prop, and so
 * does each completed commit in the drawing, so the list follows edits made elsewhere. Results are
 * matched by `keyOf` and not by identity, because every search can bring a new array. Visiting a
 * result marks it and hands it to `show`, while all replacing goes through one function that
 * filters the results first.
 */
import { Button, Checkbox, Input } from 'antd'
import { type UIEvent, useEffect, useState } from 'react'
import type { TextSearchPanel } from '#commands/edit/search/textSearchJig.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { TextSearchResult } from '#database/entities/text/baseText.ts'
import { useEventCount, useKit, useText } from '../kit/context.ts'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '../kit/dialogs/DraggablePanel.tsx'
import { getObjectTypeIntl, keyOf, replaceable, visibleRows } from './results.ts'
import './textSearch.css'

/**
 * In pixels. The visible window, the offset of its first row and the height of the list are all
 * reckoned from this, so every row has to be drawn exactly this high.
 */
const ROW = 24
const LIST_HEIGHT = 240

/** Finds the texts of the drawing and replaces what is found in them. */
export default function FindReplacePanel(props: DialogContentProps<TextSearchPanel & { drawing: DbDrawing }>) {
  const { dialog, drawing, search, show, replaceText } = props
  const text = useText()
  const { dialogs } = useKit()
  const version = useEventCount(drawing.events.onCompleteCommit)
  const [find, setFind] = useState('')
  const [replacement, setReplacement] = useState('')
  // Keys of ticked results. One that no longer matches a result stays here without effect, since
  // `selected` is filtered from `results`.
  const [chosen, setChosen] = useState<ReadonlySet<string>>(new Set())
  const [current, setCurrent] = useState<string>()
  const [top, setTop] = useState(0)
  const [results, setResults] = useState<TextSearchResult[]>([])
  // biome-ignore lint/correctness/useExhaustiveDependencies: the texts change in place
  useEffect(() => {
    // Each run has its own controller, which the cleanup aborts when the words or the drawing
    // change and when the panel closes. A search that resolves to nothing leaves the former list
    // in place.
    const work = new AbortController()
    void search(find, work.signal).then((found) => found && setResults(found))
    return () => work.abort()
  }, [search, find, version])
  const selected = results.filter((result) => chosen.has(keyOf(result)))
  // -1 when nothing is current or the current result has gone from the list.
  const at = results.findIndex((result) => keyOf(result) === current)

  const visit = (result: TextSearchResult | undefined) => {
    setCurrent(result && keyOf(result))
    show(result)
  }
  // Wraps around: with 5 results, index 4 leads to 5 % 5 = 0, and -1 leads to 0, the first one. An
  // empty list is kept out by the callers.
  const next = () => visit(results[(at + 1) % results.length])
  const type = (next: string) => {
    setFind(next)
    setChosen(new Set())
    setTop(0)
    visit(undefined)
  }
  const toggle = (result: TextSearchResult) => {
    // A copy, because React skips the update when it gets the same set again. `delete` returns
    // false for a key that was not there, which is then added.
    const keys = new Set(chosen)
    if (!keys.delete(keyOf(result))) keys.add(keyOf(result))
    setChosen(keys)
  }
  const replace = (meant: readonly TextSearchResult[]) => {
    replaceText(find, replacement, replaceable(meant))
    setChosen(new Set())
  }
  const replaceHere = () => {
    // Read before replacing, so that the visit goes to the neighbour from this list. Behind the
    // last result it is undefined, which clears the current one. With `at` at -1 the button is
    // disabled, as `slice(-1, 0)` is empty.
    const following = results[at + 1]
    replace([results[at]])
    visit(following)
  }
  const handleReplaceAll = () => {
    if (!replacement) return
    if (!selected.length) {
      replace(results)
      return
    }
    // Asked only when something is ticked. Here 'cancel' is the button that replaces just the
    // ticked results, and 'confirm' replaces all; any other event changes nothing.
    const question = {
      name: 'replace-all-reminder',
      title: text('noun.replace.replaceAll'),
      message: text('noun.replace.replaceAllWarning', { count: selected.length, all: replaceable(results).length }),
      width: 464,
      footer: [
        { mode: 'cancel', intlId: 'word.replace' },
        { mode: 'confirm', intlId: 'noun.replace.replaceAll', type: 'primary' as const },
      ],
    }
    dialogs.showDialog('confirm-dialog', question, (event) => {
      if (event === 'cancel') replace(selected)
      else if (event === 'confirm') replace(results)
    })
  }

  // Only rows from `from` up to, but not including, `to` are rendered. If `from` is 10, a padding
  // of 240 pixels stands in for the ten rows above.
  const [from, to] = visibleRows(top, LIST_HEIGHT, ROW, results.length)
  return (
    <DraggablePanel
      dialog={dialog}
      title={text('cmd.textSearch')}
      left={52}
      top={100}
      width={320}
      saveOptions={{ key: 'textSearch', position: true }}
    >
      <div className="param-fields">
        <div>
          <label htmlFor="text-search-find">{text('textSearch.find')}</label>
          <Input
            id="text-search-find"
            size="small"
            autoFocus
            value={find}
            onChange={({ target }) => type(target.value)}
            onPressEnter={() => results.length > 0 && next()}
          />
        </div>
        <div>
          <label htmlFor="text-search-replacement">{text('textSearch.replacement')}</label>
          <Input
            id="text-search-replacement"
            size="small"
            value={replacement}
            onChange={({ target }) => setReplacement(target.value)}
          />
        </div>
      </div>
      <div className="text-search-buttons">
        <span role="status">{find && text('textSearch.found', { count: results.length })}</span>
        <Button size="small" disabled={!results.length} onClick={next}>
          {text('textSearch.next')}
        </Button>
        <Button
          size="small"
          disabled={!replacement || !replaceable(results.slice(at, at + 1)).length}
          onClick={replaceHere}
        >
          {text('word.replace')}
        </Button>
        <Button
          size="small"
          type="primary"
          disabled={!replacement || !replaceable(results).length}
          onClick={handleReplaceAll}
        >
          {text('noun.replace.replaceAll')}
        </Button>
      </div>
      {results.length > 0 && (
        <div
          className="text-search-results"
          style={{ maxHeight: LIST_HEIGHT }}
          onScroll={(event: UIEvent<HTMLElement>) => setTop(event.currentTarget.scrollTop)}
        >
          <ul style={{ height: results.length * ROW, paddingTop: from * ROW }}>
            {results.slice(from, to).map((result) => {
              const kind = getObjectTypeIntl(result.objectType)
              return (
                <li key={keyOf(result)} aria-current={keyOf(result) === current}>
                  <Checkbox
                    aria-label={result.text}
                    disabled={!result.canEdit}
                    checked={chosen.has(keyOf(result))}
                    onChange={() => toggle(result)}
                  />
                  <button type="button" title={result.text} onClick={() => visit(result)}>
                    <span>{result.text}</span>
                    <span>{kind && text(kind)}</span>
                  </button>
                </li>
              )
            })}
          </ul>
        </div>
      )}
    </DraggablePanel>
  )
}
