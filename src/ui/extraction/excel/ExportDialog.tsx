/*
 * Asks for the template, the picture region and, for an update, the workbook, and turns the
 * answers into one export choice. All answers sit in a single draft object, because the dialog has
 * to close while a region is picked in the drawing and is then opened anew with that draft. The
 * templates are loaded for the chosen source and loaded again after the template dialog closes.
 * Confirming checks the draft first, then leaves the work to onExport and passes its answer on.
 */
import { Button, Segmented } from 'antd'
import { useCallback, useEffect, useState } from 'react'
import { tell } from '#common/program/notify.ts'
import { extractionEndpoints, type SizeTemplate } from '#common/protocol/extraction.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import type { Point } from '#geometry/base/types.ts'
import { FieldSelect } from '../../fields/FieldSelect.tsx'
import { useKit, useText } from '../../kit/context.ts'
import { DialogFrame } from '../../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../../kit/dialogs/DialogHost.tsx'
import { EXPORT, TEMPLATES } from '../keys.ts'
import { type ExportChoice, plainChoice, request, tellFailure } from './exportWorkbook.ts'
import { needsPicture, ruleOf, sheetsOf } from './sheetSettings.ts'

interface Draft {
  isCompany: boolean
  templateId: string
  /**
   * Corners picked in the drawing. It is empty until something was picked, and confirm counts that
   * as missing if a sheet needs the region.
   */
  region: Point[]
  /** The workbook that takes the rows. */
  file?: File
}

interface Inputs {
  editor: VelmoraEditor2d
  /** Rows go into a workbook that the user has. */
  isUpdate?: boolean
  /**
   * Answers given before the dialog closed for picking. Without it the dialog starts with the
   * user's own templates, none chosen and no region.
   */
  draft?: Draft
  /** Answers whether it went well; the dialog stays until then. */
  onExport(choice: ExportChoice, file?: File): Promise<boolean>
}

declare module '#common/feature.ts' {
  interface PanelInputs {
    EXPORT_EXCEL_DIALOG: Inputs
  }
}

/**
 * Stands for no template. It is the value of the default entry in the select, and confirm then
 * uses plainChoice.
 */
const PLAIN = ''

/** Into which workbook the rows go, and what its pictures show. */
export default function ExportDialog(props: DialogContentProps<Inputs>) {
  const { dialog, editor, isUpdate = false, onExport } = props
  const text = useText()
  const { dialogs } = useKit()
  const [draft, setDraft] = useState<Draft>(props.draft ?? { isCompany: false, templateId: PLAIN, region: [] })
  const [templates, setTemplates] = useState<SizeTemplate[]>([])
  const { isCompany, templateId, region, file } = draft
  // Merges into the latest draft, so a caller names only the fields that change and the others
  // stay.
  const change = (next: Partial<Draft>) => setDraft((known) => ({ ...known, ...next }))

  // Gets a new identity when isCompany changes, which makes the effect below run again. It is a
  // callback of its own because the template dialog triggers it too.
  const load = useCallback(async () => {
    try {
      setTemplates((await request(extractionEndpoints.sizeTemplates, { query: { is_company: isCompany } })).result)
    } catch (error) {
      tellFailure(error, 'dialog.exportConfig.notLoaded')
    }
  }, [isCompany])
  // An effect may return only a cleanup function or nothing; void keeps the promise from being
  // returned.
  useEffect(() => void load(), [load])

  // Undefined for the plain choice, and also while the list is loading or when the chosen template
  // is no longer in it. The select then shows the default entry, and confirm exports without a
  // template.
  const template = templates.find(({ id }) => id === templateId)
  const sheets = template ? sheetsOf(template.info) : []
  // Governs both the row with the pick button and the check in confirm, so a region is demanded
  // only when the button for it is visible.
  const wantsRegion = needsPicture(sheets, 'region')

  /** The dialog gives way to the drawing, and comes back with what was picked. */
  const pick = () => {
    // The microtask runs after the calling code has finished, so hasActiveCmd is read once the
    // command's callback has returned.
    const back = (picked: Point[]) =>
      // Whoever has started something else by then wants no dialog.
      queueMicrotask(() => {
        // The draft is the one from the moment of picking. Source, template and workbook file come
        // back unchanged, and only the region is replaced.
        if (!editor.hasActiveCmd)
          dialogs.showDialog(EXPORT, { editor, isUpdate, onExport, draft: { ...draft, region: picked } })
      })
    dialog.close()
    // Ending without corners and pressing Esc both bring the dialog back with the former region,
    // so a region picked earlier isn't lost.
    const externalUI = { onEnd: (corners?: Point[]) => back(corners ?? region), onEsc: () => back(region) }
    editor.triggerCmd('designateRegion', { externalUI })
  }

  // The checks run in order and stop at the first that fails, so the user sees one warning at a
  // time. False means that nothing was exported.
  const confirm = async (): Promise<boolean> => {
    const refuse = (message: string) => {
      tell(message, {}, 'warning')
      return false
    }
    if (isUpdate && !file) return refuse('dialog.exportConfig.noFile')
    // One sheet with a rule is enough. The plain choice skips this check, as it has no template to
    // configure.
    if (template && !sheets.some(ruleOf)) return refuse('dialog.exportConfig.notConfigured')
    if (wantsRegion && !region.length) return refuse('dialog.exportConfig.unDesignate')
    // The region goes along even if no sheet wants it; it may then be empty.
    const choice = template ? { sheetInfos: sheets, excelPath: template.excelPath, templateId, region } : plainChoice
    return onExport(choice, file)
  }

  // Switching the source also resets the template, because the chosen id belongs to the list of
  // the other source.
  return (
    <DialogFrame
      dialog={dialog}
      name="export-excel"
      header={{ titleIntlId: isUpdate ? 'dialog.dimensionExtract.update' : 'dialog.dimensionExtract.export' }}
      footer={['cancel', { mode: 'confirm', intlId: 'dialog.exportConfig.save' }]}
      width={420}
      clickEvent={async (mode) => mode !== 'confirm' || (await confirm())}
    >
      <div className="param-fields">
        {isUpdate && (
          <div>
            <label htmlFor="export-file">{text('dialog.exportConfig.file')}</label>
            <input
              id="export-file"
              type="file"
              accept=".xlsx"
              onChange={({ target }) => change({ file: target.files?.[0] })}
            />
          </div>
        )}
        <div>
          <span>{text('dialog.exportConfig.source')}</span>
          <Segmented
            size="small"
            value={isCompany}
            options={[
              { value: false, label: text('dialog.exportConfig.own') },
              { value: true, label: text('dialog.exportConfig.company') },
            ]}
            onChange={(next) => change({ isCompany: next, templateId: PLAIN })}
          />
        </div>
        <div>
          <label htmlFor="export-template">{text('dialog.exportConfig.template')}</label>
          <span className="extraction-pair">
            <FieldSelect
              id="export-template"
              value={template ? templateId : PLAIN}
              options={[
                { value: PLAIN, label: text('dialog.exportConfig.default') },
                ...templates.map(({ id, name }) => ({ value: id, label: name })),
              ]}
              onChange={(id) => change({ templateId: id })}
            />
            <Button
              size="small"
              onClick={() =>
                dialogs.showDialog(TEMPLATES, { editor, isCompany, templateId }, (event) => {
                  // Templates may have been added, deleted or configured there, and the rules
                  // checked in confirm come from this list.
                  if (event === 'closed') void load()
                })
              }
            >
              {text('dialog.exportConfig.configure')}
            </Button>
          </span>
        </div>
        {wantsRegion && (
          <div>
            <span>{text('dialog.exportConfig.region')}</span>
            <Button size="small" type={region.length ? 'default' : 'primary'} onClick={pick}>
              {text(region.length ? 'dialog.exportConfig.pickAgain' : 'dialog.exportConfig.pick')}
            </Button>
          </div>
        )}
      </div>
    </DialogFrame>
  )
}
