/*
 * Lets the user set up a print, makes a PDF of it, and downloads that or hands it to a print
 * window. The draft holds the page parameters together with the picked window, polygon and title
 * blocks; the fields write into it, and the functions for regions and pages read it as a job.
 * Picking in the drawing closes the dialog and runs the print command, which is triggered again
 * with the new draft afterwards. Preview and print prepare their pages in the same way, and a
 * finished print stores its settings for the next time.
 */
import { Button } from 'antd'
import { useCallback, useEffect, useMemo, useState } from 'react'
import { tell, UserError } from '#common/program/notify.ts'
import { openDownloadDialog } from '#common/page/page.ts'
import { defaultPens, type Pen, type PlotData, type PlotStyle, printingEndpoints } from '#common/protocol/printing.ts'
import { CmdName } from '#commands/framework/cmdName.ts'
import { papers } from '#commands/print/papers.ts'
import { hasWindow, NO_WINDOW, type PrintResult } from '#commands/print/printWindow.ts'
import { pdfName } from '#commands/print/regionPdf.ts'
import { ApiService } from '#database/api/apiService.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import { makePdf } from '#render/pdf/makePdf.ts'
import { FieldSelect, OptionsField } from '../fields/FieldSelect.tsx'
import { PlainNumberField, WholeNumberField } from '../fields/NumberFields.tsx'
import SwitchField from '../fields/SwitchField.tsx'
import { useKit, useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { withLoading } from '../kit/state/withLoading.ts'
import { openWindowPrint } from './openWindowPrint.ts'
import {
  CUSTOM_SCALE,
  type DlgParams,
  draftOf,
  LAST_PRINT,
  NO_SETTING,
  type PrintDraft,
  recordOf,
  regions,
  resolutionList,
  scaleList,
} from './pageSetting.ts'
import { fittedScale, limitOf, pagesOf, type PrintJob, regionsOf, startOnSheet, titleBlocksOnSheet } from './pages.ts'
import { type ColorMap, colorMapOf } from './pens.ts'
import { findSetting, saveSetting, settingNames } from './savedSettings.ts'
import './print.css'

interface Inputs {
  editor: VelmoraEditor2d
  attrs?: { draft?: PrintDraft }
}

/**
 * An option of the style list and not an id: choosing it opens the editor for a new table and
 * leaves plotStyleId as it is until that table is saved.
 */
const NEW_STYLE = '+'
const TAKEN = 10_000

/** It is there once the page has signed in. */
const server = () => ApiService.instance.http
/** The notice of a lost connection closes every dialog, but without plot styles one can still print. */
const QUIET = { silent: true }

/**
 * Undefined when the active layout has no name; startOf then keeps to the last setting.
 */
const sheetName = (drawing: DbDrawing) =>
  (drawing.activeLayout as { attrs?: { name?: string } } | undefined)?.attrs?.name

/**
 * Begins with the last setting. If another named sheet is active than the one recorded there, the
 * values of that sheet take over, provided startOnSheet finds any.
 */
function startOf({ drawing }: VelmoraEditor2d): PrintDraft {
  const last = findSetting(drawing)
  const draft = draftOf(last)
  const layout = sheetName(drawing)
  // What was last printed may be the model, or a sheet of another size.
  const sheet = layout && last?.layout !== layout ? startOnSheet(drawing) : undefined
  if (!sheet) {
    // The other regions do not use title blocks, so the draft is complete without looking them up.
    if (draft.params.printRegion !== 'continuous') return draft
    // The setting keeps ids only, and the title blocks may have been erased since. Of three ids
    // with one erased, two are printed again; if none is left, those on the sheet are taken.
    const picked = (last?.frameIds ?? []).flatMap((id) => {
      const frame = drawing.getObject(id)
      return frame && !frame.isDestroyed() ? (frame as DbEntity) : []
    })
    // Whoever prints a sheet again means those that are on it.
    return { ...draft, frames: picked.length ? picked : titleBlocksOnSheet(drawing) }
  }
  // The order decides: what the sheet knows wins over the last setting. The name is given up
  // because the values no longer are those of the named setting, and the old window is dropped
  // because it was picked elsewhere.
  const params = { ...draft.params, name: NO_SETTING, ...sheet.params }
  return { ...draft, params, windowSize: NO_WINDOW, frames: sheet.frames }
}

/** What is printed, on which paper, and with which pens. */
export default function PrintDialog({ dialog, editor, attrs }: DialogContentProps<Inputs>) {
  const text = useText()
  const { dialogs } = useKit()
  const { drawing, drawingView: view } = editor
  // A draft that is handed in wins over the stored setting. That is how unsaved fields survive
  // while the dialog is closed for picking.
  const [draft, setDraft] = useState(() => attrs?.draft ?? startOf(editor))
  // Undefined means not loaded yet, which is not the same as an empty list: until then the style
  // id of the setting is used as it stands, and afterwards an id that is not in the list counts as
  // no style.
  const [loaded, setStyles] = useState<Omit<PlotStyle, 'plot_data'>[]>()
  const styles = loaded ?? []
  const { params } = draft
  const ownStyle = styles.find(({ id }) => id === params.plotStyleId)
  // A setting that a colleague has kept may name a style of his own, which nobody else can use.
  const plotStyleId = loaded && !ownStyle ? '' : params.plotStyleId
  // Builds on the state at the time of the update and not on the draft of this render. It is also
  // called after a new style was saved, and fields changed in the meantime would otherwise be
  // lost.
  const change = (next: Partial<DlgParams>) => setDraft((known) => ({ ...known, params: { ...known.params, ...next } }))

  // The empty dependency list keeps the function the same between renders; with a new one each
  // time, the effect below would ask the server again after every render. A failure is only logged
  // and leaves the list as it was.
  const loadStyles = useCallback(async () => {
    try {
      setStyles((await server().call(printingEndpoints.plotStyles, {}, QUIET)).result)
    } catch (error) {
      console.error('There are no plot styles', error)
    }
  }, [])
  useEffect(() => void loadStyles(), [loadStyles])

  /** The dialog gives way to the drawing, and comes back with what was picked. */
  const pick = () => {
    const isContinuePrint = params.printRegion === 'continuous'
    const back = (picked: Partial<PrintResult> = {}) => {
      // What was not picked anew stays as it was, except for the title blocks: they fall back to
      // none.
      const { windowSize = draft.windowSize, polygonPts = draft.polygonPts, frames = [] } = picked
      const next: PrintDraft = { params, windowSize, polygonPts, frames: isContinuePrint ? frames : [] }
      // Whoever has started something else by then wants no dialog.
      queueMicrotask(() => !editor.hasActiveCmd && editor.triggerCmd(CmdName.PRINT, { draft: next }))
    }
    dialog.close()
    // Places and title blocks are those of the paper.
    view.sheetWork.leave()
    const { windowSize, polygonPts } = draft
    // Escape brings the dialog back with the draft it had. An end without data does not bring it
    // back.
    const externalUI = { onEnd: (data?: PrintResult) => data && back(data), onEsc: () => back(draft) }
    editor.triggerCmd(CmdName.PRINT, { windowSize, polygonPts, isContinuePrint, externalUI })
  }

  // Asks the server each time, so that a style edited a moment ago prints with its new pens.
  // Without a style there is no request and no colour map. A failed request rejects and ends the
  // print or preview in told.
  const pensOf = async (): Promise<ColorMap | undefined> => {
    if (!plotStyleId) return undefined
    const { result } = await server().call(printingEndpoints.plotStyle, { path: { id: plotStyleId } }, QUIET)
    return colorMapOf(result.plot_data)
  }
  // Made anew in each render, so a click on print or preview works with the values shown at that
  // moment.
  const job: PrintJob = { ...draft, drawing, view }
  // These two regions get their place from the drawing. The others are known without picking, so
  // they show no pick button and keep stores no area for them.
  const needsPick = params.printRegion === 'window' || params.printRegion === 'continuous'
  // Everything that is drawn has to be measured for it.
  const { windowSize, polygonPts, frames } = draft
  // Taken out one by one as dependencies of the memo: a change of the copies or the resolution
  // then does not measure the drawing again.
  const { fullOfDrawings, printRegion } = params
  const fittedRegions = useMemo(
    () => (fullOfDrawings ? regionsOf({ params: { printRegion }, windowSize, polygonPts, frames, drawing, view }) : []),
    [fullOfDrawings, printRegion, windowSize, polygonPts, frames, drawing, view],
  )
  // False while the drawing is not fitted, which leaves out the text beside the switch. The scale
  // itself is worked out in each render, as it is given the whole job, but from regions that are
  // already measured.
  const fitted = fullOfDrawings && fittedScale(job, fittedRegions)

  /** Pages, unless there is nothing to print or too much of it. */
  const prepare = async () => {
    const seen = regionsOf(job)
    // The result is the end of a message key: no regions give "tips.print.nothing". An empty
    // result lets the print go on.
    const limit = seen.length ? limitOf(drawing, seen) : 'nothing'
    // The pens are fetched only once the limit is passed, so a refused print costs no request.
    if (!limit) return pagesOf(job, await pensOf())
    tell(`tips.print.${limit}`, {}, 'warning')
    return undefined
  }

  const keep = () => {
    // A drawing that is open for reading is printed without storing anything in it.
    if (drawing.mode === DrawingMode.read) return
    // Only the first region is stored, and its y is the upper edge: x 10, y 50, width 30 and
    // height 20 give min 10, 30 and max 40, 50. A turned region has no such upright box and is
    // left out.
    const [region] = regionsOf(job)
    // Only what was picked is a place to come back to.
    const plotArea =
      needsPick && region && !region.angle
        ? {
            min: { x: region.x, y: region.y - region.height },
            max: { x: region.x + region.width, y: region.y },
          }
        : undefined
    // An entity without an id gives an empty list, which flatMap drops.
    const frameIds = params.printRegion === 'continuous' ? frames.flatMap(({ id }) => id ?? []) : undefined
    // Settings without a name go under a reserved one, which the list of names leaves out.
    const name = params.name === NO_SETTING ? LAST_PRINT : params.name
    // Nobody waits for it: the PDF exists by now, so a failure to store the setting is logged and
    // does not disturb the print.
    saveSetting(drawing, view, recordOf({ ...params, name }, { layout: sheetName(drawing), plotArea, frameIds })).catch(
      (error) => console.error('The page setting was not kept', error),
    )
  }

  // The handlers of the buttons are asynchronous, so their errors have to be caught here. A
  // UserError brings its own message, anything else gets a general one, and the dialog stays open.
  const told = async (work: () => Promise<void>) => {
    try {
      await work()
    } catch (error) {
      console.error('Printing failed', error)
      if (error instanceof UserError) tell(error.messageId, error.values, 'error')
      else tell('tips.print.failed', {}, 'error')
    }
  }

  const print = () =>
    told(async () => {
      const isFile = params.printType === 'pdf'
      const bytes = await withLoading(async () => {
        // Undefined if there was nothing to print or too much. The user has been told by then, so
        // print just ends and the dialog stays.
        const pages = await prepare()
        // Copies are repeated pages within one PDF: two pages printed three times give 1, 2, 1, 2,
        // 1, 2. A file to be saved holds them once.
        const copies = isFile ? 1 : params.printNumber
        return pages && makePdf(Array.from({ length: copies }, () => pages).flat(), params.DPI)
      })
      if (!bytes) return
      // Comes after the PDF is made, so that a failed print does not replace the last setting.
      keep()
      const fileName = pdfName(drawing.attrs.name ?? '')
      if (isFile) openDownloadDialog(new Blob([bytes], { type: 'application/pdf' }), fileName, TAKEN)
      else openWindowPrint(bytes, fileName)
      // Reached only when all steps before it went through.
      dialog.close()
    })

  /** What becomes of the pages. */
  const purpose = params.printType === 'pdf' ? 'noun.print.save' : 'cmd.print'
  // The loading state covers the preparation alone and is over when the preview opens. Confirming
  // there starts a full print, which prepares its pages again.
  const preview = () =>
    told(async () => {
      const pages = await withLoading(prepare)
      if (pages)
        dialogs.showDialog('PRINT_STYLE_PREVIEW', { pages, purpose }, (event) => {
          if (event === 'confirm') void print()
        })
    })

  const editStyle = (isNew: boolean) =>
    told(async () => {
      // A new table begins like the one that was chosen last.
      const id = plotStyleId
      // If no style is chosen there is nothing to fetch, and the table begins with the default
      // pens.
      const known = id ? await server().call(printingEndpoints.plotStyle, { path: { id } }, QUIET) : undefined
      const plotData: PlotData = known?.result.plot_data ?? { plot_styles: defaultPens(text('noun.print.color')) }
      // Runs when the editor is confirmed, after told has finished. Its errors therefore go to the
      // editor, which shows them and stays open.
      const save = async (pens: Pen[], name: string) => {
        // Whatever else the table holds besides its pens is sent back unchanged.
        const data = { ...plotData, plot_styles: pens }
        // An existing table is updated under its id. The name is not sent, and the editor does not
        // let it be changed.
        if (!isNew) {
          await server().call(printingEndpoints.updatePlotStyle, { path: { id }, body: { plot_data: data } }, QUIET)
          return
        }
        // A new table goes out as a form whose data part is a blob, so that this part can carry
        // its own JSON content type.
        const body = new FormData()
        body.set(
          'data',
          new Blob([JSON.stringify({ name, type: 'private', plot_data: data })], { type: 'application/json' }),
        )
        // The answer is a list, and its first element is the new style.
        const [made] = (await server().call(printingEndpoints.createPlotStyle, { body }, QUIET)).result
        // Has to come before the new id is chosen, as an id missing from the loaded list counts as
        // no style.
        await loadStyles()
        change({ plotStyleId: made.id })
      }
      dialogs.showDialog('PLOT_STYLE_EDIT_DIALOG', {
        plotData,
        fileName: (!isNew && known?.result.name) || 'new-style.ctb',
        isNameFixed: !isNew,
        templates: styles,
        templateId: isNew ? id : '',
        getPlotDataById: async (id: string) =>
          (await server().call(printingEndpoints.plotStyle, { path: { id } }, QUIET)).result.plot_data,
        onSave: save,
      })
    })

  // The list also offers names that have no record yet, such as one just added. For those only the
  // name changes and all other fields stay.
  const chooseSetting = (name: string) => {
    const record = findSetting(drawing, name)
    if (record) setDraft(draftOf(record, params))
    else change({ name })
  }
  // The two reserved names count as taken, because the dialog treats them as having no name.
  const addSetting = () =>
    dialogs.showDialog('name-dialog', {
      titleIntlId: 'noun.print.addSetting',
      taken: [...settingNames(drawing), NO_SETTING, LAST_PRINT],
      // Nothing is stored yet. The record is written under this name when a print succeeds.
      onSave: (name: string) => change({ name }),
    })

  // The content has to carry the id "print-" plus the name, to which the label points.
  const field = (name: string, content: React.ReactNode) => (
    <div key={name}>
      <label htmlFor={`print-${name}`}>{text(`noun.print.${name}`)}</label>
      {content}
    </div>
  )
  // The cast to never switches off the check between key and options, so the caller has to offer
  // values of the type that this parameter has.
  const choice = (name: string, key: keyof DlgParams, options: readonly { value: unknown; label: string }[]) =>
    field(
      name,
      <OptionsField
        id={`print-${name}`}
        value={params[key] as never}
        options={options}
        onChange={(value) => change({ [key]: value })}
      />,
    )
  // The key must name a parameter that is true or false, as the cast does not check it.
  const check = (name: string, key: keyof DlgParams) =>
    field(
      name,
      <SwitchField
        id={`print-${name}`}
        value={params[key] as boolean}
        onChange={(value) => change({ [key]: value })}
      />,
    )
  // The group "output" with "print" and "pdf" takes its labels from "noun.print.output.print" and
  // "noun.print.output.pdf".
  const named = (group: string, values: readonly string[]) =>
    values.map((value) => ({ value, label: text(`noun.print.${group}.${value}`) }))

  // Matters only where needsPick holds: the pick button stands out until there is a window or at
  // least one title block.
  const isPicked = params.printRegion === 'window' ? hasWindow(draft.windowSize) : draft.frames.length > 0
  // The current name is added by hand because it may not be stored yet, and the set drops it if it
  // is. With "A" current and "A", "B" stored, the list is NO_SETTING, A, B.
  const names = [...new Set([NO_SETTING, params.name, ...settingNames(drawing)])].filter((name) => name !== LAST_PRINT)
  return (
    <DialogFrame
      dialog={dialog}
      name="print"
      keepsPlace
      header={{ titleIntlId: 'cmd.print' }}
      footer={[
        { intlId: 'noun.print.preview', handle: preview },
        'cancel',
        { intlId: purpose, type: 'primary', handle: print },
      ]}
      width={420}
    >
      <div className="param-fields">
        {field(
          'pageSetting',
          <span className="print-row">
            <FieldSelect
              id="print-pageSetting"
              value={params.name === LAST_PRINT ? NO_SETTING : params.name}
              options={names.map((name) => ({
                value: name,
                label: name === NO_SETTING ? text('noun.print.none') : name,
              }))}
              onChange={chooseSetting}
            />
            <Button size="small" onClick={addSetting}>
              {text('noun.print.new')}
            </Button>
          </span>,
        )}
        {choice('output', 'printType', named('output', ['print', 'pdf']))}
        {field(
          'region',
          <span className="print-row">
            <OptionsField
              id="print-region"
              value={params.printRegion}
              options={regions.map((value) => ({ value, label: text(`noun.print.region.${value}`) }))}
              onChange={(printRegion) => change({ printRegion })}
            />
            {needsPick && (
              <Button size="small" type={isPicked ? 'default' : 'primary'} onClick={pick}>
                {text('noun.print.pick')}
              </Button>
            )}
          </span>,
        )}
        {choice(
          'paper',
          'drawingSize',
          [...papers.keys()].map((key) => ({ value: key, label: key.replace('full', text('noun.print.full')) })),
        )}
        {choice('orientation', 'isLandscape', [
          { value: true, label: text('noun.print.transverse') },
          { value: false, label: text('noun.print.longitudinal') },
        ])}
        {field(
          'fit',
          <span className="print-row">
            <SwitchField
              id="print-fit"
              value={params.fullOfDrawings}
              onChange={(fullOfDrawings) => change({ fullOfDrawings })}
            />
            {fitted && <span>{fitted}</span>}
          </span>,
        )}
        {!params.fullOfDrawings &&
          choice(
            'scale',
            'scale',
            scaleList.map((value) => ({ value, label: value === CUSTOM_SCALE ? text('noun.print.custom') : value })),
          )}
        {!params.fullOfDrawings &&
          params.scale === CUSTOM_SCALE &&
          field(
            'ratio',
            <span className="print-row">
              <PlainNumberField
                id="print-ratio"
                value={params.scaleNumber}
                field={{ min: 0.001 }}
                onChange={(scaleNumber) => change({ scaleNumber })}
              />
              <span>{text('noun.print.mmTo')}</span>
              <PlainNumberField
                label={text('noun.print.units')}
                value={params.scaleUnit}
                field={{ min: 0.001 }}
                onChange={(scaleUnit) => change({ scaleUnit })}
              />
            </span>,
          )}
        {check('center', 'printOffset')}
        {check('upsideDown', 'upsideDown')}
        {check('weights', 'lineWeight')}
        {choice(
          'quality',
          'DPI',
          resolutionList.map((dpi) => ({ value: dpi, label: dpi ? `${dpi} dpi` : text('noun.print.quality.all') })),
        )}
        {field(
          'style',
          <span className="print-row">
            <FieldSelect
              id="print-style"
              value={ownStyle ? plotStyleId : ''}
              options={[
                { value: '', label: text('noun.print.none') },
                ...styles.map(({ id, name }) => ({ value: id, label: name })),
                { value: NEW_STYLE, label: text('noun.print.newStyle') },
              ]}
              onChange={(id) => (id === NEW_STYLE ? void editStyle(true) : change({ plotStyleId: id }))}
            />
            <Button size="small" disabled={ownStyle?.type !== 'private'} onClick={() => editStyle(false)}>
              {text('noun.print.edit')}
            </Button>
          </span>,
        )}
        {params.printType === 'print' &&
          field(
            'copies',
            <WholeNumberField
              id="print-copies"
              value={params.printNumber}
              field={{ min: 1, max: 99 }}
              onChange={(printNumber) => change({ printNumber })}
            />,
          )}
      </div>
    </DialogFrame>
  )
}
