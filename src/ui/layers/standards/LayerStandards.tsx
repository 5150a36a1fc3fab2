/*
 * Shows the layer standards in groups, loads the list of the chosen one and lets the user edit,
 * copy, reset, store or make it current. Edits live in `items`, a working copy that reaches the
 * server only through `save`; `isChanged` says whether it differs from what was loaded. Choosing
 * another standard, copying and making one current first pass `checkSave`, and a load then
 * replaces the working copy by way of `take`. Server calls go through `layerStandardManager` and
 * `standardEdits.ts`, and their refusals end in `tellRefusal`.
 */
import { Button } from 'antd'
import { useEffect, useRef, useState } from 'react'
import type { ViewHost } from '#commands/framework/host.ts'
import { tell, UserError } from '#common/program/notify.ts'
import { type LayerStandard, type LayerStandardItem, PermissionType } from '#common/protocol/standards.ts'
import { DbUser } from '#common/user.ts'
import { TransportError } from '#database/api/errors.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { groupByType, layerStandardManager } from '#database/layers/standards.ts'
import { useKit, useText } from '../../kit/context.ts'
import { DialogFrame } from '../../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../../kit/dialogs/DialogHost.tsx'
import { Icon } from '../../kit/fields/Icon.tsx'
import '../layers.css'
import { StandardTable } from './StandardTable.tsx'
import { checkAuthority, handleOk, itemsOf, setCurrent } from './standardEdits.ts'

interface Inputs {
  drawing: DbDrawing
  view: ViewHost
  /**
   * Just the list to begin with. The dialog keeps its own in state, which saving and copying
   * update.
   */
  layerStandards: LayerStandard[]
}

/** Tells a refusal of the server, or that there is none; other errors are the program's. */
function tellRefusal(error: unknown): void {
  // A transport error has no text of its own for the user: 'OFFLINE' gets one message, any other
  // code the timeout one.
  if (error instanceof TransportError) {
    tell(error.code === 'OFFLINE' ? 'tips.apiService.offline' : 'tips.apiService.timeout', {}, 'error')
    return
  }
  // Thrown on from within the callers' `catch`, so their promise rejects and the error is not
  // swallowed.
  if (!(error instanceof UserError)) throw error
  tell(error.messageId, error.values, 'error')
}

/**
 * New objects for each item, so the working list shares none with the standard it came from.
 */
const copyOf = (items: readonly LayerStandardItem[]) => items.map((item) => ({ ...item }))

/** Named lists of layers on the server, one of which the drawing follows. */
export default function LayerStandards({ dialog, drawing, view, layerStandards }: DialogContentProps<Inputs>) {
  const text = useText()
  const { dialogs } = useKit()
  const [standards, setStandards] = useState(layerStandards)
  const [current, setCurrentStandard] = useState(() => layerStandardManager.getDrawingLayerStandard(drawing))
  // Opens on the standard the drawing follows, else on the first in the list. With an empty list
  // it stays undefined, and the dialog is locked.
  const [id, setId] = useState<string | undefined>(current?.id ?? layerStandards[0]?.id)
  const [items, setItems] = useState<LayerStandardItem[]>([])
  const [isChanged, setIsChanged] = useState(false)
  const [isLoading, setIsLoading] = useState(false)
  // A place in `items`, not an id, so it loses its meaning whenever the list is replaced. `take`
  // clears it for that reason.
  const [row, setRow] = useState<number>()
  /** The standard that was asked for last: answers may come late. */
  const wanted = useRef<string>(undefined)

  const selected = standards.find((standard) => standard.id === id)
  // The source for the reset button: the system standard of the same module as the chosen one.
  // Without one the button is disabled.
  const system = standards.find(({ type, module }) => type === PermissionType.SYSTEM && module === selected?.module)
  // Loading locks too, because `items` still holds the previous standard's list until the answer
  // comes, while `selected` is already the new one. A save in between would store the old list
  // under the new id.
  const isLocked = !selected || isLoading || !checkAuthority(selected, DbUser.instance)

  // Replaces the whole working list. `isEdit` is false for what was just loaded and true for a
  // change by the user, which then has to be saved.
  const take = (next: readonly LayerStandardItem[], isEdit: boolean) => {
    setItems(copyOf(next))
    setIsChanged(isEdit)
    setRow(undefined)
  }

  const getFreshData = async (next: string | undefined): Promise<LayerStandard | undefined> => {
    // A ref and not state, since the code after the `await` must see the latest value and not that
    // of its own render. Say A is asked for and then B: when A's answer comes, `wanted` is B and
    // the answer is dropped.
    wanted.current = next
    setId(next)
    if (!next) return undefined
    const known = layerStandardManager.getDrawingLayerStandard(drawing)
    // The drawing's own standard needs no request if its items are at hand. With an empty or
    // absent list it is fetched like the others.
    if (known?.id === next && known.items?.length) {
      take(itemsOf(known), false)
      return known
    }
    setIsLoading(true)
    try {
      const standard = await layerStandardManager.getLayerStandardById(next)
      if (wanted.current !== next) return undefined
      take(itemsOf(standard), false)
      return standard
    } catch (error) {
      tellRefusal(error)
      return undefined
    } finally {
      // An overtaken request leaves the flag alone, or the dialog would unlock while the later
      // answer is still awaited.
      if (wanted.current === next) setIsLoading(false)
    }
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: what the dialog begins with
  useEffect(() => void getFreshData(id), [])

  /** Whether the list is stored. On a failure it stays as it is, to be tried again. */
  const save = async (): Promise<LayerStandard | undefined> => {
    if (!selected || isLocked) return undefined
    try {
      const saved = await handleOk(drawing, view, selected, items)
      // The stored record takes the place of the old one with the same id, and the order of the
      // list stays.
      setStandards((known) => known.map((one) => (one.id === saved.id ? saved : one)))
      setIsChanged(false)
      return saved
    } catch (error) {
      tellRefusal(error)
      return undefined
    }
  }

  /** Asks what becomes of the edits. False when they could not be saved, or nobody answered. */
  const checkSave = (): Promise<boolean> =>
    new Promise((resolve) => {
      // With nothing to lose the caller goes on without a question.
      if (!isChanged) {
        resolve(true)
        return
      }
      dialogs.showDialog(
        'confirm-dialog',
        {
          title: text('cmd.mechanicalLayerManager'),
          message: text('arch.layerManager.whetherSave'),
          confirmButtonText: 'noun.yes',
          cancelButtonText: 'noun.no',
          width: 320,
        },
        (event, button) => {
          // The promise is settled on closing and on no other event, so the button that closed the
          // dialog decides.
          if (event !== 'closed') return
          // "Yes" goes on if the save succeeded, "no" goes on without saving, and closing the
          // dialog in another way counts as staying.
          if (button === 'confirm') void save().then((saved) => resolve(Boolean(saved)))
          else resolve(button === 'cancel')
        },
      )
    })

  const select = async (next: string) => {
    if (next !== id && (await checkSave())) await getFreshData(next)
  }

  const makeCurrent = async () => {
    if (!selected || !(await checkSave())) return
    // Loaded again even though it is on screen: after a "no" the table still shows the discarded
    // edits, and the drawing must get the stored list.
    const standard = await getFreshData(selected.id)
    if (!standard) return
    setCurrent(drawing, view, standard)
    setCurrentStandard(standard)
  }

  const createLayerStandard = async () => {
    if (!selected || !(await checkSave())) return
    setIsChanged(false)
    // The copy's name has to be new among the private standards alone; a company or system
    // standard may bear the same one.
    const own = standards.filter(({ type }) => type === PermissionType.PRIVATE)
    dialogs.showDialog('name-dialog', {
      titleIntlId: 'layerStandard.new',
      taken: own.map(({ name }) => name),
      onSave: async (name) => {
        try {
          // The server copies what it has stored under this id, not the list on screen, which is
          // why the edits were asked about first.
          const made = await layerStandardManager.cloneLayerStandard(selected.id, name)
          setStandards((known) => [...known, made])
          await getFreshData(made.id)
        } catch (error) {
          tellRefusal(error)
        }
      },
    })
  }

  const change = (at: number, next: Partial<LayerStandardItem>) => {
    if (isLocked) return
    // Undefined when the change concerns another column. Both checks below then fail to match, and
    // the change passes.
    const name = next.name?.trim()
    // Case is ignored but the row itself is left out, so 'wall' can become 'Wall' in its own row
    // while a second row cannot take that name.
    const isTaken = items.some((item, i) => i !== at && item.name.toLowerCase() === name?.toLowerCase())
    if (name === '' || isTaken) {
      tell(name ? 'tips.layerManage.nameExist' : 'dialog.layerManage.nameCantNull', { name: name ?? '' }, 'warning')
      return
    }
    // The trimmed name is spread last to win over the raw one in `next`.
    setItems((known) => known.map((item, i) => (i === at ? { ...item, ...next, ...(name && { name }) } : item)))
    setIsChanged(true)
  }
  const add = () => {
    // Finds the lowest free number: with 1 and 3 in use the new layer gets 2. `nameOf` reads
    // `number` at each call, so the loop sees the increment.
    let number = 1
    const nameOf = () => `${text('noun.layer', { upper: true })}${number}`
    while (items.some(({ name }) => name === nameOf())) number++
    take(
      [{ funcName: '', name: nameOf(), color: '7', lineType: 'Continuous', lineweight: -3, desc: '' }, ...items],
      true,
    )
    // Must come after `take`, which clears the choice. The new layer was put in front, hence 0.
    setRow(0)
  }
  const removeRow = () => {
    if (row === undefined) return
    // Clearing the row with the list keeps a second press from removing the layer that moved up
    // into its place.
    take(
      items.filter((_, at) => at !== row),
      true,
    )
  }
  const openLineTypeDlg = (at: number) =>
    dialogs.showDialog('line-type-dialog', {
      drawing,
      isShowByLayerOrBlock: false,
      choosedLineType: items[at].lineType,
      localKey: 'sysLineTypePreview',
      // Goes through `change`, so the lock is checked here as for a typed value.
      onSave: (lineType) => change(at, { lineType }),
    })

  const groups = groupByType(standards, true, current).filter(({ layers }) => layers.length)
  return (
    <DialogFrame
      dialog={dialog}
      name="layers"
      header={{ titleIntlId: 'cmd.mechanicalLayerManager' }}
      footer={isLocked ? false : ['apply', 'cancel', 'confirm']}
      width={880}
      mayClose={checkSave}
      clickEvent={async (mode) => {
        // Applying or confirming with a failed save gives false, and the edits stay in `items`.
        // With nothing changed no request is made.
        if (mode !== 'cancel' && isChanged && !(await save())) return false
      }}
    >
      <div className="layer-tools">
        <Button icon={<Icon name="plus" size={16} />} disabled={isLocked} onClick={add}>
          {text('layerManager.newLayer')}
        </Button>
        <Button disabled={isLocked || row === undefined} onClick={removeRow}>
          {text('layerManager.delete')}
        </Button>
        <Button disabled={isLocked || !system} onClick={() => system && take(itemsOf(system), true)}>
          {text('layerStandard.reset')}
        </Button>
        <span role="status">{selected && !isLoading && isLocked && text('layerStandard.locked')}</span>
        <Button disabled={!selected} onClick={createLayerStandard}>
          {text('layerStandard.copy')}
        </Button>
        <Button disabled={!selected || current?.id === id} onClick={makeCurrent}>
          {text('layerManager.setCurrent')}
        </Button>
      </div>
      <div className="layer-body standards">
        <nav aria-label={text('cmd.mechanicalLayerManager')}>
          {groups.map(({ type, label, layers }) => (
            <section key={type}>
              <h3>{label}</h3>
              {layers.map((standard) => (
                <button
                  key={standard.id}
                  type="button"
                  aria-pressed={standard.id === id}
                  className={standard.id === id ? 'chosen' : ''}
                  title={standard.label}
                  onClick={() => select(standard.id)}
                >
                  <span>{standard.label}</span>
                </button>
              ))}
            </section>
          ))}
        </nav>
        <StandardTable
          key={id}
          items={items}
          chosen={row}
          isLocked={isLocked}
          choose={setRow}
          change={change}
          chooseLineType={openLineTypeDlg}
        />
      </div>
    </DialogFrame>
  )
}
