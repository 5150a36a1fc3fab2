/*
 * Lists the title blocks of a drawing and edits the texts of the selected ones together. A
 * selection goes into the state of the panel, into the selectSet of the drawing and, through
 * updateDataAnnos, into the texts that the fields show. Changes of rule or prefix rebuild the
 * labels of the list, while typing changes only the texts held here. Submitting sends frames and
 * texts to the caller as a change event. Folders and project data are loaded after the list has
 * been set up, and are merged in when they arrive.
 */
import { Button, Empty, Input, Switch } from 'antd'
import { type MouseEvent, useEffect, useRef, useState } from 'react'
import { shownName } from '#common/storedNames.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { systemMarkOf } from '#database/entities/annotation/systemMarks.ts'
import type { DbFrame } from '#database/entities/block/reference.ts'
import { getRootFolder, Major, SymbolSourceType } from '#database/library/symbolLibrary.ts'
import { useKit, useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '#ui/kit/dialogs/DraggablePanel.tsx'
import { framesOf } from '../../commands/titleBlocks/frameTexts.ts'
import * as labels from '../../commands/titleBlocks/labels.ts'
import type { LabelEdit } from '../../commands/titleBlocks/modifyLabelCmd.ts'
import './titleLabels.css'
import { ListSelect } from '#ui/kit/fields/ListSelect.tsx'

/**
 * The choice that turns the filter by kind off; inKind then starts from framesOf.
 */
const ALL = ''

/** Those that a click selects: with Ctrl one more, with Shift all from the last one on. */
function clicked<T>(list: readonly T[], selected: readonly T[], one: T, last: T | undefined, event: MouseEvent): T[] {
  // The set drops duplicates, so a Ctrl click on a selected entry leaves it selected. The meta key
  // does the same.
  if (event.ctrlKey || event.metaKey) return [...new Set([...selected, one])]
  // Without an earlier click, Shift acts like a plain click.
  if (!event.shiftKey || last === undefined) return [one]
  // Sorting lets the range run in both directions. With the last click at 5 and this one at 2, the
  // bounds are 2 and 5, and slice(2, 6) takes both ends along.
  const [from, to] = [list.indexOf(last), list.indexOf(one)].sort((a, b) => a - b)
  return [...new Set([...selected, ...list.slice(from, to + 1)])]
}

/** An attribute by the name that people know it by. */
function AttributeNameLabel({ name }: { name: string }) {
  const text = useText()
  // Only a mark whose own name is exactly this one gives a translated text; otherwise the stored
  // name is shown.
  const mark = systemMarkOf(name)
  return <>{mark?.name === name ? text(mark.intlId) : shownName(name)}</>
}

/** The title blocks of a drawing with the texts that the selected ones have in common. */
export default function TitleLabelPanel({ dialog, drawing }: DialogContentProps<{ drawing: DbDrawing }>) {
  const text = useText()
  const { dialogs } = useKit()
  const [state, setState] = useState(labels.newLabelState)
  const [selected, setSelected] = useState<DbFrame[]>([])
  const [isLinked, setLinked] = useState(false)
  // Where a range picked with Shift begins.
  const last = useRef<DbFrame>(undefined)
  // The frames of the chosen kind in sheet order. The positions in this list are the numbers
  // shown, and the ranges picked with Shift run along it.
  const inKind = (of: labels.LabelState) =>
    labels.inSheetOrder(of.frameName === ALL ? framesOf(drawing) : labels.getCompanyFolderFrames(drawing, of), drawing)
  const frames = inKind(state)

  /** The operations write into a record of their own. */
  const act = (work: (next: labels.LabelState) => void) => {
    // The copy is one level deep, so an array changed in place would change in the current state
    // too; write therefore builds a new one. It starts from the rendered state, which is why
    // select gathers its changes in one call.
    const next = { ...state }
    work(next)
    setState(next)
  }
  // Lies on the active layout, or in the drawing itself when no layout is active.
  const isInSight = ({ attrs }: DbFrame) => attrs.parent_id === (drawing.activeLayout?.selId ?? drawing.id)
  // The parameter linked exists for callers that have just called setLinked: isLinked keeps its
  // old value until the next render.
  const select = (next: DbFrame[], more: Partial<labels.LabelState> = {}, linked = isLinked) => {
    setSelected(next)
    drawing.selectSet.reset()
    // Blocks on other sheets stay selected in the panel but do not enter the selectSet of the
    // drawing.
    drawing.selectSet.addEntities(next.filter(isInSight), null, true)
    act((draft) => {
      Object.assign(draft, more)
      labels.updateDataAnnos(next, draft, linked)
    })
  }
  /** A list of title blocks with these selected in it. */
  const begin = (draft: labels.LabelState, all = inKind(draft), among = all) => {
    // Labels are made for the whole list, texts only for those in among, which is the whole list
    // if left out. Both calls write into the draft, so it has to be a fresh record. The selectSet
    // of the drawing is left as it is.
    labels.updateLabelList(all, draft)
    labels.updateDataAnnos(among, draft, false)
    setSelected(among)
    setState(draft)
  }
  /** Those selected before, or all; on a sheet its own, so that nobody writes over another one unseen. */
  const beginHere = (draft: labels.LabelState) => {
    const all = inKind(draft)
    const chosen = all.filter((frame) => drawing.selectSet.data.includes(frame))
    const near = drawing.activeLayout ? all.filter(isInSight) : []
    // The first group that is not empty wins. With ten blocks, none selected and two on the active
    // sheet, the lengths are 0, 2 and 10, and the two are taken. If there are no blocks, find
    // gives undefined and begin falls back to the empty list.
    begin(
      draft,
      all,
      [chosen, near, all].find(({ length }) => length),
    )
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the panel opens
  useEffect(() => {
    // Cleared on cleanup, so that an answer arriving after the panel has closed changes no state.
    let isOpen = true
    const first = labels.newLabelState()
    beginHere(first)
    const complete = async () => {
      // With allSettled a failure of one request does not discard the other. Only the folders are
      // read from the results; the project data is taken from first.
      const [folders] = await Promise.allSettled([
        getRootFolder(SymbolSourceType.system, Major.frame),
        labels.getPropject(drawing, first),
      ])
      if (!isOpen) return
      if (folders.status === 'fulfilled') first.folders = folders.value
      // Read before updateOperateFrames, so that whatever this call does to frameName in first
      // does not reach the state.
      const { frameName } = first
      labels.updateOperateFrames(drawing, first)
      // What was edited until now stays when there is nothing to choose.
      setState((known) => ({
        ...known,
        ...{ folders: first.folders, operateFrames: first.operateFrames, projectInfoData: first.projectInfoData },
        frameName,
      }))
    }
    void complete()
    return () => {
      isOpen = false
    }
  }, [drawing])

  const link = (isOn: boolean) => {
    // The switch moves at once. Turning it on asks first and replaces the texts only on
    // confirmation; turning it off asks nothing.
    setLinked(isOn)
    if (!isOn) {
      select(selected, {}, false)
      return
    }
    const question = {
      title: text('arch.project.info'),
      message: `${text('arch.label.thereIsAlreadyContentInCurrentLabelWouldYouLikeReplaceDirectly')}?`,
      footer: ['cancel', 'confirm'],
      width: 360,
    }
    // The dialog can report closed after confirm as well. This flag keeps that event from turning
    // the switch back.
    let isConfirmed = false
    dialogs.showDialog('confirm-dialog', question, (event) => {
      if (event === 'confirm') {
        isConfirmed = true
        select(selected, {}, true)
      } else if (event === 'closed' && !isConfirmed) setLinked(false)
    })
  }
  const number = (change: Partial<labels.LabelState>) =>
    act((draft) => {
      // The new rule or prefix has to be in the draft before the labels are rebuilt. They are
      // rebuilt for all listed frames, not just for the selected ones.
      Object.assign(draft, change)
      labels.updateLabelList(frames, draft)
    })
  const write = (name: string, value: string) =>
    act((draft) => {
      // The typed text replaces both value and format of this attribute.
      draft.dataAnnos = draft.dataAnnos.map((item) => (item.name === name ? { ...item, value, format: value } : item))
    })
  const submit = () => {
    const withTexts = new Map(selected.map((frame) => [frame.selId, frame]))
    // The frames follow the order of oriDataAnnos, not the order of clicking. An id without a
    // selected frame yields an empty array, which flatMap drops.
    const edit: LabelEdit = {
      frames: state.oriDataAnnos.flatMap(({ id }) => withTexts.get(id) ?? []),
      annos: labels.updateSubmitDataAnnos(state),
    }
    dialog.emit('change', edit)
  }

  // These values are marks, not texts. A field holding one appears empty with a placeholder that
  // explains it, and until someone types there the mark stays in dataAnnos.
  const hidden: readonly string[] = [labels.multipleContent, labels.labelName]
  const hasPrefix = state.rule !== 'keep'
  return (
    <DraggablePanel dialog={dialog} title={text('cmd.modifyLabel')} left={48} top={100} width={520} saveOptions="ARCH">
      {frames.length === 0 ? (
        <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={text('arch.label.none')} />
      ) : (
        <div className="title-labels">
          <div>
            {state.operateFrames.length > 0 && (
              <ListSelect
                aria-label={text('arch.label.kind')}
                value={state.frameName}
                options={[{ value: ALL, label: text('arch.label.all') }, ...state.operateFrames]}
                onChange={(frameName) => begin({ ...state, frameName })}
              />
            )}
            <ul aria-label={text('arch.label.frames')}>
              {frames.map((frame, i) => (
                <li key={frame.cid}>
                  <button
                    type="button"
                    aria-pressed={selected.includes(frame)}
                    onClick={(event) => {
                      // Has to run before last is replaced: in the other order a Shift click would
                      // find itself as the start and select no range. Each click, with Shift or
                      // not, becomes the start for the next range.
                      select(clicked(frames, selected, frame, last.current, event))
                      last.current = frame
                    }}
                  >
                    {i + 1}. {state.labelList.find(({ id }) => id === frame.selId)?.label}
                  </button>
                </li>
              ))}
            </ul>
          </div>
          <div>
            <div className="param-fields">
              <div>
                <label htmlFor="label-rule">{text('arch.label.rule')}</label>
                <ListSelect
                  id="label-rule"
                  value={state.rule}
                  options={Object.values(labels.NumberRuleOptions).map((value) => ({
                    value,
                    label: text(`arch.label.rule.${value}`),
                  }))}
                  onChange={(rule) => number({ rule })}
                />
              </div>
              {hasPrefix && (
                <div>
                  <label htmlFor="label-prefix">{text('arch.label.prefix')}</label>
                  <Input
                    id="label-prefix"
                    value={state.prefix}
                    onChange={(event) => number({ prefix: event.target.value })}
                  />
                </div>
              )}
              <div>
                <label htmlFor="label-link">{text('arch.label.link')}</label>
                <Switch
                  id="label-link"
                  size="small"
                  checked={isLinked}
                  disabled={!state.projectInfoData.length}
                  onChange={link}
                />
              </div>
              {state.dataAnnos.map(({ name, value }) => (
                <div key={name}>
                  <label htmlFor={`label-${name}`}>
                    <AttributeNameLabel name={name} />
                  </label>
                  <Input
                    id={`label-${name}`}
                    value={hidden.includes(value) ? '' : value}
                    placeholder={
                      value === labels.labelName
                        ? text('arch.label.byList')
                        : value === labels.multipleContent
                          ? text('arch.label.differs')
                          : undefined
                    }
                    onChange={(event) => write(name, event.target.value)}
                  />
                </div>
              ))}
            </div>
            <Button type="primary" disabled={!state.oriDataAnnos.length} onClick={submit}>
              {text('arch.label.fill')}
            </Button>
          </div>
        </div>
      )}
    </DraggablePanel>
  )
}
