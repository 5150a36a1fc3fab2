/*
 * Draws the rows of layers and groups and turns clicks and keys into calls of the given actions;
 * it changes no layer itself. The table works out from the scroll position which rows to draw,
 * each row draws the name, and a row with a layer adds the cells. A cell is a button until the
 * owner of the state names it as the one being edited, and then a field takes its place. Ticks,
 * open groups and the edited cell all come in from outside, so each action has to return as new
 * props before anything looks different.
 */
import { type KeyboardEvent, type MouseEvent, memo, type ReactNode, useLayoutEffect } from 'react'
import { shownLayerName } from '#common/layerNames.ts'
import { shownName } from '#common/storedNames.ts'
import type { DbLayer, LayerAttrs } from '#database/core/tables/layer.ts'
import type { DbLayerGroup } from '#database/core/tables/layerGroup.ts'
import ColorField from '../fields/ColorField.tsx'
import { ClickAction, LayerSigns } from '../fields/LayerSigns.tsx'
import LineWeightField, { LineWeightCell } from '../fields/LineWeightField.tsx'
import { PlainNumberField } from '../fields/NumberFields.tsx'
import { Swatch } from '../fields/Swatch.tsx'
import TextField from '../fields/TypedField.tsx'
import { useText } from '../kit/context.ts'
import { Icon } from '../kit/fields/Icon.tsx'
import { CellField, ROW_HEIGHT, useSeenRows } from './cells.tsx'
import { cidOf, type LayerRow } from './layerRows.ts'

/** What a click turns into a field. */
export type Column = 'name' | 'color' | 'lineWeight' | 'transparency' | 'desc'
/**
 * One record for the whole table, so at most one cell is a field at a time.
 */
export interface Editing {
  key: string
  column: Column
}

export interface TableActions {
  /**
   * `isName` tells whether the name or the bare ground of the row was hit, and not one of its
   * cells. Keys that move through the rows count as a hit on the name.
   */
  click(row: LayerRow, event: MouseEvent | KeyboardEvent, isName: boolean): void
  tick(row: LayerRow): void
  tickAll(isOn: boolean): void
  toggleGroup(group: DbLayerGroup): void
  /**
   * `undefined` closes the field that is open.
   */
  edit(editing: Editing | undefined): void
  rename(row: LayerRow, name: string): void
  /**
   * The row names only its own layer. Whether other ticked layers are changed too is up to whoever
   * supplies the actions.
   */
  change(layer: DbLayer, change: Partial<LayerAttrs>): void
  freezeInViewport(layer: DbLayer, isFrozen: boolean): void
  chooseLineType(layer: DbLayer): void
  setCurrent(layer: DbLayer): void
  remove(): void
}

/**
 * Plain values where possible: a row gets the answer for its own layer rather than a set or a
 * function, so a change elsewhere leaves its props equal and it isn't drawn again.
 */
interface RowProps {
  row: LayerRow
  /** They change when the object does. */
  attrs: object
  isChecked: boolean
  isForeign: boolean
  isOpen: boolean
  /** Nothing while no viewport is worked in. */
  isVpFrozen?: boolean
  /**
   * Set only in the row being edited. Moving the field from one row to another thus concerns just
   * these two.
   */
  column?: Column
  actions: TableActions
  /**
   * Distance from the start of the list in pixels, counted over all rows: row 40 lies at 40 *
   * ROW_HEIGHT, even if only a few rows exist.
   */
  top: number
}

/** Up to 90 percent everything can still be seen. */
const MOST_TRANSPARENT = 100

/**
 * The cells of a row after its name, in the order of `columns`. Where there is no sign, an empty
 * span keeps the place, or the cells after it would move up.
 */
function LayerCells({ layer, row, column, isForeign, isVpFrozen, actions }: RowProps & { layer: DbLayer }) {
  const text = useText()
  const { attrs } = layer
  const desc = shownName(attrs.desc ?? '')
  // Makes the click handler for one column. The click isn't stopped, so the row hears of it too
  // and can choose itself.
  const edit = (next: Column) => (event: MouseEvent) => {
    // Several rows are being chosen.
    if (event.ctrlKey || event.metaKey || event.shiftKey) return
    actions.edit({ key: row.key, column: next })
  }
  const change = (next: Partial<LayerAttrs>) => {
    // The change is sent before the field is closed. Signs come this way as well, so clicking one
    // also ends the editing of another cell.
    actions.change(layer, next)
    actions.edit(undefined)
  }
  const cell = (name: Column, label: string, shown: ReactNode, className?: string) => (
    <button
      type="button"
      tabIndex={-1}
      className={`layer-cell ${className ?? ''}`}
      aria-label={`${layer.name}: ${text(label)}`}
      onClick={edit(name)}
    >
      {shown}
    </button>
  )
  // The new value comes from this layer and is then the same for all it is applied to: if this one
  // is visible, all ticked layers are switched off, including any that already were.
  const onSign = (action: ClickAction) => {
    if (action === ClickAction.lamp) change({ visible: !layer.visible })
    else if (action === ClickAction.froze) change({ frozen: !layer.frozen })
    else change({ locked: !layer.locked })
  }
  const print = layer.printing ? 'printed' : 'notPrinted'
  return (
    <>
      {layer.drawing.choices.isCurrent(layer) ? <Icon name="check" size={16} /> : <span />}
      <LayerSigns layer={layer} onAction={onSign} />
      <button
        type="button"
        tabIndex={-1}
        className={`layer-sign ${layer.printing ? '' : 'unusual'}`}
        title={text(`layer.${print}`)}
        aria-label={`${layer.name}: ${text(`layer.${print}`)}`}
        onClick={(event) => {
          // Otherwise the click would rise to the row and alter the choice just before the change
          // is applied.
          event.stopPropagation()
          change({ printing: !layer.printing })
        }}
      >
        <Icon name={print} size={16} />
      </button>
      {isVpFrozen !== undefined && (
        <button
          type="button"
          tabIndex={-1}
          className={`layer-sign ${isVpFrozen ? 'unusual' : ''}`}
          title={text('layerManager.vpFrozen')}
          aria-label={`${layer.name}: ${text('layerManager.vpFrozen')}`}
          aria-pressed={isVpFrozen}
          onClick={(event) => {
            event.stopPropagation()
            // Concerns the viewport and not the attributes of the layer, so it has an action of
            // its own and doesn't go through `change`.
            actions.freezeInViewport(layer, !isVpFrozen)
          }}
        >
          <Icon name={isVpFrozen ? 'frozen' : 'thawed'} size={16} />
        </button>
      )}
      {column === 'color' ? (
        <ColorField
          isOpenFirst
          first={[]}
          label={text('word.color')}
          value={attrs.color}
          onChange={(color) => change({ color })}
        />
      ) : (
        cell('color', 'word.color', <Swatch color={attrs.color} />, 'layer-color')
      )}
      <button
        type="button"
        tabIndex={-1}
        className="layer-cell"
        title={attrs.lineType}
        aria-label={`${layer.name}: ${text('noun.lineType')}`}
        onClick={() => actions.chooseLineType(layer)}
      >
        {attrs.lineType}
      </button>
      {column === 'lineWeight' ? (
        <LineWeightField
          isOpenFirst
          isShowByLayerOrBlock={false}
          label={text('noun.lineWeight')}
          value={findLineWeight(attrs.lineWeight)}
          onChange={(lineWeight) => change({ lineWeight })}
        />
      ) : (
        cell('lineWeight', 'noun.lineWeight', <LineWeightCell weight={findLineWeight(attrs.lineWeight)} />)
      )}
      {column === 'transparency' ? (
        <CellField onEnd={() => actions.edit(undefined)}>
          <PlainNumberField
            label={text('layerManager.transparency')}
            value={layer.opacity}
            onChange={(value) => change({ transparency: String(Math.min(MOST_TRANSPARENT, Math.max(0, value))) })}
          />
        </CellField>
      ) : (
        cell('transparency', 'layerManager.transparency', `${layer.opacity} %`, 'layer-number')
      )}
      {column === 'desc' && !isForeign ? (
        <CellField onEnd={() => actions.edit(undefined)}>
          <TextField label={text('layerManager.desc')} value={desc} onChange={(next) => change({ desc: next })} />
        </CellField>
      ) : (
        cell('desc', 'layerManager.desc', <span title={desc}>{desc}</span>)
      )}
    </>
  )
}

/** Layers follow nobody, so every negative code means the default. */
export const findLineWeight = (weight = -3): number => (weight < 0 ? -3 : weight)

/**
 * Drawn again only if a prop differs or one of its hooks asks for it. A layer changes in place and
 * `row` may stay the same, which is why `attrs` is handed over although nothing here reads it from
 * the props.
 */
const Row = memo(function Row(props: RowProps) {
  const { row, isChecked, isForeign, isOpen, column, actions, top } = props
  const { layer, group } = row
  const text = useText()
  const name = (layer ?? group)?.attrs.name ?? ''
  // Names from a referenced drawing can't be edited; F2 in the table keeps to the same rule.
  // Groups never count as foreign.
  const rename = () => {
    if (!isForeign) actions.edit({ key: row.key, column: 'name' })
  }
  return (
    <div
      role="row"
      tabIndex={-1}
      aria-selected={isChecked}
      className={`layer-row ${isChecked ? 'chosen' : ''}`}
      style={{ top }}
      onClick={(event) => {
        // The event comes from the innermost element, such as the text or an icon, so the name is
        // looked for among its parents. A click beside all cells hits the row itself and counts as
        // the name as well.
        const place = (event.target as Element).closest('[data-name]')
        actions.click(row, event, Boolean(place) || event.target === event.currentTarget)
      }}
    >
      <input
        type="checkbox"
        checked={isChecked}
        aria-label={name}
        tabIndex={-1}
        onClick={(event) => event.stopPropagation()}
        onChange={() => actions.tick(row)}
      />
      {column === 'name' ? (
        <CellField onEnd={() => actions.edit(undefined)}>
          <TextField label={text('word.name')} value={name} onChange={(next) => actions.rename(row, next)} />
        </CellField>
      ) : (
        <span
          data-name
          className={`layer-name ${row.isChildren ? 'nested' : ''}`}
          title={isForeign ? `${name} (${text('layerManager.foreign')})` : name}
          onDoubleClick={rename}
        >
          {group && (
            <button
              type="button"
              tabIndex={-1}
              className="layer-sign"
              aria-label={text('layerManager.unfold', { name })}
              aria-expanded={isOpen}
              onClick={(event) => {
                // Unfolding a group must not choose its row.
                event.stopPropagation()
                actions.toggleGroup(group)
              }}
            >
              <Icon name={isOpen ? 'down' : 'right'} size={16} />
            </button>
          )}
          {group && <Icon name="folder" size={16} />}
          <span>{layer ? shownLayerName(name) : name}</span>
        </span>
      )}
      {layer && <LayerCells {...props} layer={layer} />}
    </div>
  )
})

/**
 * The whole state of the table, owned by its parent. `rows` are all that are listed, not only
 * those in view; `checked` holds cids, while `expanded` and `last` are compared with row keys.
 */
interface Props {
  rows: readonly LayerRow[]
  checked: ReadonlySet<string>
  expanded: ReadonlySet<string>
  /** Names what is filtered and searched. */
  list: string
  /** Key of the row that the keyboard is at. */
  last?: string
  editing?: Editing
  actions: TableActions
  isForeign(layer: DbLayer): boolean
  /** What the viewport in which one works hides. */
  vpFrozen?: ReadonlySet<string>
  emptyText: string
}

/**
 * Heads of the columns after the name and the sign of the current layer. The order has to match
 * that of the cells in `LayerCells`, so a new column needs an entry in both.
 */
const columns = [
  'on',
  'frozen',
  'locked',
  'printed',
  'vpFrozen',
  'color',
  'lineType',
  'lineWeight',
  'transparency',
  'desc',
] as const

const ofText: ReadonlySet<string> = new Set(['lineType', 'lineWeight', 'desc'])

/** A table in which only the rows exist that can be seen. */
export function LayerTable(props: Props) {
  const { rows, list, checked, expanded, last, editing, actions, isForeign, vpFrozen, emptyText } = props
  const text = useText()
  // Rows from `start` on exist, `shown` of them. Their React keys go round: with 30 shown, rows 0
  // to 29 have keys 0 to 29, and after scrolling by one, row 30 takes over key 0 from row 0.
  const { box, onScroll, start, count: shown } = useSeenRows()
  // -1 when nothing was chosen or the row isn't listed now. The keys below rely on this.
  const at = rows.findIndex(({ key }) => key === last)
  // The row that was chosen last is in view, and so is a new one.
  useLayoutEffect(() => {
    const element = box.current
    if (!element || at < 0) return
    const top = at * ROW_HEIGHT
    // One row is taken off for the head, which stands in the same box, and one for the row itself.
    // With rows of 24 and a box of 240, room is 192; row 20 at 480 then scrolls to 288, and its
    // lower edge, 24 + 480 + 24 = 528, meets that of the box.
    const room = element.clientHeight - 2 * ROW_HEIGHT
    // Moves just as far as needed, and not at all if the row is already in view.
    if (top < element.scrollTop) element.scrollTop = top
    else if (top > element.scrollTop + room) element.scrollTop = top - room
  }, [at, box])

  // What another search finds begins at the top.
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when the list is another one
  useLayoutEffect(() => {
    if (box.current) box.current.scrollTop = 0
  }, [list])

  const onKeyDown = (event: KeyboardEvent) => {
    const row = rows[at]
    // Home and End are steps as long as the list, cut off at its ends. With 30 rows and row 25
    // chosen, PageDown leads to 35 and so to 29, Home to -5 and so to 0.
    const step = { ArrowDown: 1, ArrowUp: -1, PageDown: 10, PageUp: -10, Home: -rows.length, End: rows.length }[
      event.key
    ]
    if (step !== undefined) {
      // From -1 ArrowDown leads to the first row. In an empty list the index is -1 and nothing is
      // clicked.
      const next = rows[Math.min(rows.length - 1, Math.max(0, at + step))]
      // The key event goes along, so Shift and Ctrl are known when the choice is worked out, as
      // with the mouse.
      if (next) actions.click(next, event, true)
    } else if (event.key === ' ' && row) actions.tick(row)
    else if ((event.key === 'ArrowRight' || event.key === 'ArrowLeft') && row?.group) {
      // ArrowLeft acts only on an open group and ArrowRight only on a closed one. In the other two
      // cases nothing is toggled, though the key still counts as used.
      if (expanded.has(row.key) === (event.key === 'ArrowLeft')) actions.toggleGroup(row.group)
    } else if (event.key === 'F2' && row && !(row.layer && isForeign(row.layer)))
      actions.edit({ key: row.key, column: 'name' })
    else if (event.key === 'Delete') actions.remove()
    else if (event.key === 'Enter' && row?.layer) actions.setCurrent(row.layer)
    else return
    // Reached only by keys that were used here; the others have returned and keep their usual
    // effect.
    event.preventDefault()
    event.stopPropagation()
  }

  // Counts the ticked rows among those listed, while `checked.size` includes ticks that a filter
  // hides.
  const count = rows.filter((row) => checked.has(cidOf(row))).length
  // An empty list doesn't count as fully ticked.
  const isAll = count > 0 && count === rows.length
  return (
    <div
      ref={box}
      role="grid"
      tabIndex={0}
      data-focus
      aria-label={text('cmd.layerManager')}
      aria-rowcount={rows.length}
      className={`layer-table ${vpFrozen ? 'in-viewport' : ''}`}
      onKeyDown={onKeyDown}
      onScroll={onScroll}
    >
      <div role="row" tabIndex={-1} className="layer-row layer-head">
        <input
          type="checkbox"
          checked={isAll}
          ref={(box) => {
            // HTML has no attribute for the half state, so it is set on the element. Hidden ticks
            // lead to it too: with none of the listed rows ticked but one elsewhere, the box is
            // half on, and clicking it ticks all.
            if (box) box.indeterminate = !isAll && checked.size > 0
          }}
          aria-label={text('layerManager.tickAll')}
          onChange={() => actions.tickAll(!isAll)}
        />
        <span>{text('word.name')}</span>
        <span />
        {columns.map((column) =>
          column === 'vpFrozen' && !vpFrozen ? null : (
            <span key={column} className={ofText.has(column) ? 'of-text' : 'of-sign'}>
              {text(`layerManager.${column}`)}
            </span>
          ),
        )}
      </div>
      <div role="presentation" className="layer-rows" style={{ height: rows.length * ROW_HEIGHT }}>
        {rows.slice(start, start + shown).map((row, i) => (
          <Row
            // Rows that come take over the elements of those that go. One that is being written in keeps its own.
            key={editing?.key === row.key ? row.key : (start + i) % shown}
            row={row}
            attrs={(row.layer ?? row.group)?.attrs as object}
            top={(start + i) * ROW_HEIGHT}
            isChecked={checked.has(cidOf(row))}
            isOpen={expanded.has(row.key)}
            isVpFrozen={row.layer && vpFrozen?.has(row.layer.selId)}
            isForeign={row.layer !== undefined && isForeign(row.layer)}
            column={editing?.key === row.key ? editing.column : undefined}
            actions={actions}
          />
        ))}
        {!rows.length && <p>{emptyText}</p>}
      </div>
    </div>
  )
}
