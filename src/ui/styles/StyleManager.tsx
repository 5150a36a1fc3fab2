/*
 * A dialog for managing the styles of a drawing, whatever their kind: `StyleKind` supplies the
 * services, the form and the picture. The list is read anew on each render, and the state holds
 * just the filter, the id of the selected style and the unsaved values. Form changes are gathered
 * in `edits` and laid over what is stored until they are saved. Steps that would lose them go
 * through `leave`, which asks first, while the services run inside `run`, which turns a
 * `UserError` into a message.
 */
import { type ComponentType, Fragment, type ReactNode, useEffect, useState } from 'react'
import type { EventManager } from '#common/events.ts'
import { tell, UserError } from '#common/program/notify.ts'
import { equal } from '#common/objects.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { carryOver } from '#database/core/objects/record.ts'
import { isStyleNamed } from '#database/styles/tables.ts'
import { useEventCount, useKit, useText } from '../kit/context.ts'
import { OptionsField } from '../fields/FieldSelect.tsx'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { OpenDialog } from '../kit/dialogs/dialogs.ts'
import { Icon } from '../kit/fields/Icon.tsx'
import { ImageBox } from '../kit/fields/ImageBox.tsx'
import { inOrder } from './styleOrder.ts'
import './styles.css'
import { usedStyles } from './usedStyles.ts'

/**
 * `values` already contains the unsaved edits. `onChange` needs only the fields that changed; the
 * manager merges them.
 */
export interface StyleFormProps<V> {
  values: V
  onChange(changes: Partial<V>): void
  disabled: boolean
  isCurrent: boolean
}

interface Marks {
  name: string
  current: boolean
  /** The standard style stays. */
  standard: boolean
}

/** What a kind of styles brings to the manager: its services, its form and its picture. */
export interface StyleKind<S extends DbObject, V extends object> {
  titleIntlId: string
  /** Every style that is listed, those of referenced drawings included. */
  list(): readonly S[]
  /**
   * Has to fire for changes of the list that no commit of the drawing reports, or the dialog would
   * show old styles.
   */
  changed: Pick<EventManager<any>, 'addEventListener'>
  /**
   * The result is compared by content with the edited values, so a new object on each call does no
   * harm.
   */
  valuesOf(style: S): V
  /** For styles that keep these among their properties. */
  marksOf?(style: S): Marks
  /**
   * Gets the full values, not just the changes. A refusal should be a `UserError`: it is told to
   * the user and the edits stay, while other errors are thrown on.
   */
  save(style: S, values: V): Promise<unknown>
  /**
   * Must resolve to the new style, which is selected next.
   */
  create(name: string, values: V): Promise<S>
  rename(style: S, name: string): Promise<unknown>
  /** A style is renamed to one word. */
  isOneWord?: boolean
  remove(style: S): Promise<unknown>
  /** What uses a deleted style takes the current one. Other kinds keep a style as long as anything uses it. */
  hasHeir?: boolean
  setCurrent(style: S): Promise<unknown>
  /** The address of a picture of what such a style makes. */
  picture?(values: V): Promise<string>
  Form: ComponentType<StyleFormProps<V>>
}

interface Props<S extends DbObject, V extends object> {
  dialog: OpenDialog
  drawing: DbDrawing
  kind: StyleKind<S, V>
  width?: number
}

/**
 * Serves kinds without `marksOf`, whose styles keep name and standard mark in their attributes.
 */
const usualMarks = (style: DbObject): Marks => ({
  name: String(style.attrs.name),
  current: style.drawing.choices.isCurrent(style),
  standard: Boolean(style.attrs.standard),
})

/** Which styles are listed. */
type Filter = 'all' | 'used' | 'own'

/** The last picture stays until the next one is there. */
export function Picture<V>({ values, draw }: { values: V; draw(values: V): Promise<string> }): ReactNode {
  const [address, setAddress] = useState('')
  // The values may be a new object on each render, so their text decides whether to draw again.
  // `draw` counts too and should stay the same function between renders.
  const known = JSON.stringify(values)
  // biome-ignore lint/correctness/useExhaustiveDependencies: records with the same content have the same picture
  useEffect(() => {
    // A slow picture of earlier values must not replace a newer one, so each run of the effect can
    // be called off.
    let isWanted = true
    draw(values).then(
      (next) => isWanted && setAddress(next),
      (error) => console.error(error),
    )
    return () => {
      isWanted = false
    }
  }, [known, draw])
  return (
    <div className="style-picture">
      <ImageBox imgSrc={address} />
    </div>
  )
}

/** The styles of a drawing: one is current, and what nobody uses can go. Only the values of the form wait to be saved. */
export function StyleManager<S extends DbObject, V extends object>({ dialog, drawing, kind, width }: Props<S, V>) {
  const text = useText()
  const { dialogs } = useKit()
  useEventCount(kind.changed)
  useEventCount(drawing.events.onCompleteCommit)
  const marksOf = kind.marksOf ?? usualMarks
  const nameOf = (style: S) => marksOf(style).name
  // A function, because `remove` needs the list as it is after the deletion, when `styles` is out
  // of date.
  const list = () => inOrder(drawing, kind.list(), nameOf)
  const styles = list()
  const [filter, setFilter] = useState<Filter>('all')
  // The others come from referenced drawings: they are listed, but can't be changed here.
  const own = styles.filter(({ attrs }) => attrs.parent_id === drawing.id)
  const listed = filter === 'used' ? usedStyles(drawing, styles) : filter === 'own' ? own : styles
  // 'own' makes sense only beside styles of other drawings. If it is already chosen it stays on
  // offer, so that the filter keeps a valid value when the last of those goes.
  const filters: Filter[] = own.length < styles.length || filter === 'own' ? ['all', 'used', 'own'] : ['all', 'used']
  const current = own.find((style) => marksOf(style).current)
  // An id instead of the style itself, so that a style that has vanished is noticed.
  const [key, setKey] = useState<string | undefined>((current ?? styles[0])?.cid)
  /** Of one style: the values that were there, and what has become of them here. */
  const [edits, setEdits] = useState<{ of?: string; from: V; to: V }>()
  // Gives -1 for a style that is gone; `styles[-1]` is undefined, and the selection falls back to
  // the current style, then to the first.
  const at = styles.findIndex(({ cid }) => cid === key)
  const selected: S | undefined = styles[at] ?? current ?? styles[0]
  const isOwn = selected !== undefined && selected.attrs.parent_id === drawing.id
  const stored = selected && kind.valuesOf(selected)
  // A colleague may have changed the style meanwhile, or deleted it: the next one doesn't get its values.
  const editsIn = (known: typeof edits) => (known?.of === selected?.cid ? known : undefined)
  const edited = editsIn(edits)
  // `carryOver` gets the values from before the first edit beside the edited ones, with what is
  // stored now as the base.
  const values = stored && edited ? carryOver(stored, edited.from, edited.to, false) : stored
  // Styles of other drawings never count as changed, so leaving them asks nothing.
  const isChanged = isOwn && !equal(stored, values)

  /** Whether it was done; what the services refuse is told. */
  const run = async (work: () => Promise<unknown>): Promise<boolean> => {
    try {
      await work()
      return true
    } catch (error) {
      if (!(error instanceof UserError)) throw error
      tell(error.messageId, error.values, 'error')
      return false
    }
  }
  const save = async (): Promise<boolean> => {
    // Nothing to save counts as success, so that the button of the dialog can go on.
    if (!selected || !values || !isChanged) return true
    const isSaved = await run(() => kind.save(selected, values))
    // After a refusal the edits stay, to be corrected.
    if (isSaved) setEdits(undefined)
    return isSaved
  }
  // Drops unsaved edits without asking; where they matter, call it through `leave`. Undefined
  // selects the current style again.
  const select = (style: S | undefined) => {
    setKey(style?.cid)
    setEdits(undefined)
  }

  /** Asks first whether edits are to be kept, and goes on either way. */
  const leave = (next: () => void) => {
    if (!isChanged) {
      next()
      return
    }
    const answers = [
      { mode: 'no', intlId: 'noun.no' },
      { mode: 'confirm', intlId: 'noun.yes' },
    ]
    const question = {
      title: text(kind.titleIntlId),
      message: text('styles.saveMsg', { name: selected ? nameOf(selected) : '' }),
      footer: answers,
      width: 360,
      hideClose: true,
      closeOnPressEscape: false,
    }
    // Waits for 'closed', so that the question is gone before the next step. "No" goes on without
    // saving; "yes" goes on only if the saving worked, so a refused save leaves everything in
    // place.
    dialogs.showDialog('confirm-dialog', question, async (event, answer) => {
      if (event === 'closed' && (answer !== 'confirm' || (await save()))) next()
    })
  }

  const existStyleNames = styles.map(nameOf)
  const add = () =>
    leave(() => {
      // Starts as the selected style and follows the choice in the dialog, which reports each
      // 'change' with the id of a style.
      let base: S | undefined = selected
      const inputs = {
        titleIntlId: 'styles.newName',
        existStyleNames,
        bases: styles.map((style) => ({ value: style.cid, label: nameOf(style) })),
        base: selected?.cid,
      }
      dialogs.showDialog('add-text-style-dialog', inputs, (event, answer) => {
        if (event === 'change') base = styles.find(({ cid }) => cid === answer)
        if (event !== 'confirm' || !base) return
        // What was edited and not saved begins the new one.
        const start = base.cid === selected?.cid && values ? values : kind.valuesOf(base)
        // The selection moves only once the style exists; if the name is refused, it stays where
        // it was.
        void run(async () => select(await kind.create(answer, start)))
      })
    })
  // Needs no `leave`: the same style stays selected, and its edits with it.
  const rename = (style: S) => {
    const { isOneWord } = kind
    const inputs = { titleIntlId: 'styles.rename', name: nameOf(style), existStyleNames, isOneWord }
    dialogs.showDialog('add-text-style-dialog', inputs, (event, name) => {
      if (event === 'confirm') void run(() => kind.rename(style, name))
    })
  }
  const remove = (style: S) => {
    // Told before the question is asked, as a kind without an heir can't lose a style that is in
    // use.
    if (!kind.hasHeir && isStyleNamed(drawing, style)) {
      tell('tips.style.inUse', { name: nameOf(style) }, 'error')
      return
    }
    const question = {
      title: text(kind.titleIntlId),
      subtitle: text('styles.delete.question', { name: nameOf(style) }),
      message: text('styles.delete.hint'),
      footer: ['cancel', { mode: 'confirm', intlId: 'styles.delete', type: 'primary' as const, danger: true }],
      width: 360,
    }
    dialogs.showDialog('confirm-dialog', question, async (event) => {
      if (event !== 'confirm' || !(await run(() => kind.remove(style)))) return
      const left = list()
      // The index now points to the style that followed the deleted one. With three styles and the
      // last deleted, `at` is 2 and the limit makes it 1. An empty list gives undefined.
      select(left[Math.min(at, left.length - 1)])
    })
  }

  const tool = (intlId: string, icon: string, isOffered: boolean, onClick: () => void) => (
    <button type="button" disabled={!isOffered} onClick={onClick}>
      <Icon name={icon} size={16} />
      <span>{text(intlId)}</span>
    </button>
  )
  const isCurrent = selected === current
  return (
    <DialogFrame
      dialog={dialog}
      name="styles"
      header={{ titleIntlId: kind.titleIntlId }}
      width={width ?? 440}
      clickEvent={(mode) => mode === 'cancel' || save()}
      mayClose={() => new Promise((resolve) => leave(() => resolve(true)))}
    >
      <div className="style-manager">
        <div className="style-list">
          <OptionsField
            label={text('styles.filter')}
            value={filter}
            options={filters.map((value) => ({ value, label: text(`styles.${value}`) }))}
            onChange={(next) =>
              leave(() => {
                // The selected style may be missing under the new filter, so the selection goes
                // back to the current one.
                setFilter(next)
                select(current)
              })
            }
          />
          <ul aria-label={text(kind.titleIntlId)}>
            {listed.map((style, i) => (
              <Fragment key={style.cid}>
                {style.attrs.parent_id !== drawing.id && style.attrs.parent_id !== listed[i - 1]?.attrs.parent_id && (
                  <li className="style-owner" title={String(style.drawing.attrs.name)}>
                    {String(style.drawing.attrs.name)}
                  </li>
                )}
                <li>
                  <button
                    type="button"
                    aria-pressed={style === selected}
                    title={nameOf(style)}
                    onClick={() => style !== selected && leave(() => select(style))}
                  >
                    <span>{nameOf(style)}</span>
                    {style === current && <Icon name="check" size={16} />}
                  </button>
                </li>
              </Fragment>
            ))}
          </ul>
          {tool('styles.new', 'plus', values !== undefined, add)}
          {selected && (
            <>
              {tool('styles.setCurrent', 'check', isOwn && !isCurrent, () => void run(() => kind.setCurrent(selected)))}
              {tool('styles.rename', 'renameStyle', isOwn, () => rename(selected))}
              {tool(
                'styles.delete',
                'destroy',
                isOwn && !isCurrent && !marksOf(selected).standard && own.length > 1,
                () => remove(selected),
              )}
            </>
          )}
        </div>
        {values && (
          <div className="style-form">
            {kind.picture && <Picture values={values} draw={kind.picture} />}
            <kind.Form
              key={selected?.cid}
              values={values}
              disabled={!isOwn}
              isCurrent={isCurrent}
              onChange={(changes) =>
                setEdits((known) => {
                  // Works on the latest state, so two changes before the next render both count.
                  // `from` stays as it was at the first edit, and edits of another style are not
                  // continued.
                  const { from, to } = editsIn(known) ?? { from: values, to: values }
                  return { of: selected?.cid, from, to: { ...to, ...changes } }
                })
              }
            />
          </div>
        )}
      </div>
    </DialogFrame>
  )
}
