/*
 * Manages workbook templates on the server and the rule stored for each of their sheets. What is
 * shown is derived on each render from the loaded list, the chosen template and the chosen sheet;
 * an unsaved rule lies over it as a draft. Since there is one draft for the sheet in view,
 * switching source, template or sheet and closing the dialog first ask whether it may be given up.
 * Saving writes the rule into the template's info, on the server and then in the local list, after
 * which the draft is dropped.
 */
import { Button, Segmented, Tabs } from 'antd'
import { useEffect, useRef, useState } from 'react'
import { tell } from '#common/program/notify.ts'
import {
  type ColumnConfig,
  extractionEndpoints,
  type SheetRecord,
  type SizeTemplate,
} from '#common/protocol/extraction.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import { FieldSelect } from '../../fields/FieldSelect.tsx'
import { useKit, useText } from '../../kit/context.ts'
import { DialogFrame } from '../../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../../kit/dialogs/DialogHost.tsx'
import { Icon } from '../../kit/fields/Icon.tsx'
import { withLoading } from '../../kit/state/withLoading.ts'
import { request, tellFailure } from './exportWorkbook.ts'
import { RuleForm } from './RuleForm.tsx'
import { defaultRule, freeFileName, ruleOf, type SheetRule, sheetsOf } from './sheetSettings.ts'

interface Inputs {
  editor: VelmoraEditor2d
  /**
   * Like templateId, only where the dialog starts; later choices are kept in state.
   */
  isCompany?: boolean
  templateId?: string
  /** Fills the template with the first rows of the list. */
  onPreview?(template: SizeTemplate): Promise<unknown>
}

declare module '#common/feature.ts' {
  interface PanelInputs {
    DIMENSION_EXTRACT_SETTING_DIALOG: Inputs
  }
}

/** Workbooks as templates, and what goes into which cells of their sheets. */
export default function TemplateDialog(props: DialogContentProps<Inputs>) {
  const { dialog, onPreview } = props
  const text = useText()
  const { dialogs } = useKit()
  const [isCompany, setIsCompany] = useState(props.isCompany ?? false)
  const [templates, setTemplates] = useState<SizeTemplate[]>([])
  const [chosen, setChosen] = useState(props.templateId ?? '')
  const [sheetName, setSheetName] = useState('')
  /** What was typed and isn't saved. */
  const [draft, setDraft] = useState<SheetRule>()
  // The file input is hidden, and the add button opens it through this ref.
  const chooser = useRef<HTMLInputElement>(null)

  // Loads the list at the start and again whenever the source changes.
  useEffect(() => {
    request(extractionEndpoints.sizeTemplates, { query: { is_company: isCompany } }).then(
      ({ result }) => setTemplates(result),
      (error) => tellFailure(error, 'dialog.exportConfig.notLoaded'),
    )
  }, [isCompany])

  // Falls back to the first template if the chosen id isn't in the list, as at the start, after a
  // change of source or after a deletion. It is undefined only when the list is empty.
  const template = templates.find(({ id }) => id === chosen) ?? templates[0]
  const sheets = template ? sheetsOf(template.info) : []
  // The same fallback for sheets: a name kept from another template that this one lacks leads to
  // the first sheet.
  const sheet = sheets.find((one) => one.sheetName === sheetName) ?? sheets[0]
  // What was typed comes before the stored rule, and a sheet without a rule starts from
  // defaultRule.
  const rule = draft ?? (sheet && ruleOf(sheet)) ?? defaultRule

  /** Asked before what was typed is given up. */
  const mayLeave = () =>
    new Promise<boolean>((answer) => {
      // Without unsaved input there is nothing to ask.
      if (!draft) {
        answer(true)
        return
      }
      // Stays false unless the user abandons the draft, so confirming or closing the question in
      // another way means staying.
      let leaves = false
      const question = {
        title: text('noun.dialog.tips'),
        message: text('dialog.exportConfig.saveBeforeLeave'),
        footer: [
          { mode: 'abandon', intlId: 'dialog.exportConfig.abandon' },
          { mode: 'confirm', intlId: 'noun.dialog.confirm', type: 'primary' as const },
        ],
      }
      dialogs.showDialog('confirm-dialog', question, (event) => {
        // Abandoning is only noted here. The promise is settled at 'closed', so the next step
        // waits until the question is gone.
        if (event === 'abandon') leaves = true
        else if (event === 'closed') answer(leaves)
      })
    })
  // The draft must go before the switch: it takes precedence over the stored rule and would
  // otherwise appear as the rule of the newly chosen sheet.
  const leaveFor = async (next: () => void) => {
    if (!(await mayLeave())) return
    setDraft(undefined)
    next()
  }

  // Runs work under the loading display and turns an error into a message. Callers need no catch
  // of their own, and steps in work after the failed one don't run.
  const tried = async (work: () => Promise<void>, failed: string) => {
    try {
      await withLoading(work)
    } catch (error) {
      tellFailure(error, failed)
    }
  }
  // Uploads the files one after another. If one fails, those before it stay added and those after
  // it aren't sent.
  const add = (files: FileList | null) =>
    tried(async () => {
      // A list of its own that grows with each upload, because templates doesn't change during
      // this run. A second file of the same name is thus checked against the name the first one
      // got.
      const names = templates.map(({ name }) => name)
      for (const file of files ?? []) {
        const body = new FormData()
        const name = freeFileName(file.name, names)
        body.set('file', file)
        body.set('name', name)
        body.set('is_company', String(isCompany))
        const { result } = await request(extractionEndpoints.addSizeTemplate, { body })
        names.push(name)
        // Appends to the latest state, since several additions can happen in one run. The last
        // file added ends up chosen.
        setTemplates((known) => [...known, result])
        setChosen(result.id)
      }
    }, 'dialog.exportConfig.notSaved')
  const remove = () =>
    dialogs.showDialog(
      'confirm-dialog',
      { title: text('tips.warning'), message: text('dialog.exportConfig.deleteQuestion', { name: template.name }) },
      (event) => {
        // Other events of the question, such as its closing, delete nothing.
        if (event !== 'confirm') return
        void tried(async () => {
          await request(extractionEndpoints.deleteSizeTemplate, { path: { id: template.id } })
          setTemplates((known) => known.filter(({ id }) => id !== template.id))
          // The draft belonged to the deleted template and would otherwise cover the rule of the
          // one shown next.
          setDraft(undefined)
        }, 'dialog.exportConfig.notSaved')
      },
    )
  // Reads the columns that a row of the sheet offers. Row 0 means no example row: the columns are
  // emptied without a request. A row in which nothing is found gives a warning but is still taken,
  // with no columns.
  const readColumns = (row: number) =>
    tried(async () => {
      let columnConfigs: ColumnConfig[] = []
      if (row > 0) {
        const input = { path: { id: template.id }, query: { sheet: sheet.sheetName, row } }
        columnConfigs = (await request(extractionEndpoints.templateColumns, input)).result
        if (!columnConfigs.length) tell('dialog.exportConfig.noColumns', {}, 'warning')
      }
      // The result is a draft like any typed change, so it counts only after saving. The other
      // parts of the rule stay.
      setDraft({ ...rule, exampleColumn: row, columnConfigs })
    }, 'dialog.exportConfig.notLoaded')

  /** The template as it would be saved now. */
  const written = (): SizeTemplate => {
    // configState 1 is what sign shows as configured. The rule is stored as JSON text inside the
    // record, and the records are turned into JSON again below, so info holds text within text.
    const next: SheetRecord = { ...sheet, configState: 1, ruleInfo: JSON.stringify(rule) }
    // Comparing by identity works because sheet was taken from this same array during the render.
    return { ...template, info: JSON.stringify(sheets.map((one) => (one === sheet ? next : one))) }
  }
  const save = () =>
    tried(async () => {
      const { id, info } = written()
      await request(extractionEndpoints.updateSizeTemplate, { body: { id, info } })
      // The local list gets the same info that was sent, which spares loading it again. Once the
      // draft is gone, the rule is read from there.
      setTemplates((known) => known.map((one) => (one.id === id ? { ...one, info } : one)))
      setDraft(undefined)
      tell('dialog.exportConfig.successUpdate', {}, 'success')
    }, 'dialog.exportConfig.notSaved')

  // The mark on a sheet's tab. Unsaved input comes first, so a configured sheet with a draft shows
  // the warning and not the check.
  const sign = (one: SheetRecord) => {
    if (one === sheet && draft)
      return (
        <span className="unsaved" title={text('dialog.exportConfig.unCondig')}>
          <Icon name="warning" size={16} />
        </span>
      )
    return one.configState === 1 ? (
      <span className="saved" title={text('dialog.exportConfig.configed')}>
        <Icon name="check" size={16} />
      </span>
    ) : null
  }

  // Reset only makes a draft: columns with 'rowMerge' keep it, the others go back to 'default',
  // and nothing is stored until saving. Preview, offered only if the opener handles it, gets the
  // template with the unsaved rule already written in. The footer is left out while there is no
  // template, because its actions need one.
  return (
    <DialogFrame
      dialog={dialog}
      name="size-templates"
      header={{ titleIntlId: 'dialog.exportConfig.templates' }}
      footer={
        template
          ? [
              { intlId: 'dialog.exportConfig.reset', handle: () => setDraft(defaultsOf(rule)) },
              ...(onPreview ? [{ intlId: 'dialog.exportConfig.preview', handle: () => onPreview(written()) }] : []),
              { intlId: 'dialog.exportConfig.saveRule', type: 'primary' as const, handle: save },
            ]
          : false
      }
      width={640}
      mayClose={mayLeave}
    >
      <div className="extraction-tools">
        <Segmented
          size="small"
          value={isCompany}
          options={[
            { value: false, label: text('dialog.exportConfig.own') },
            { value: true, label: text('dialog.exportConfig.company') },
          ]}
          onChange={(next) => leaveFor(() => setIsCompany(next))}
        />
        <FieldSelect
          label={text('dialog.exportConfig.template')}
          value={template?.id}
          placeholder={text('dialog.exportConfig.none')}
          options={templates.map(({ id, name }) => ({ value: id, label: name }))}
          onChange={(id) => leaveFor(() => setChosen(id))}
        />
        <Button size="small" onClick={() => chooser.current?.click()}>
          {text('dialog.exportConfig.add')}
        </Button>
        <Button size="small" disabled={!template} onClick={remove}>
          {text('dialog.exportConfig.delete')}
        </Button>
        <input
          ref={chooser}
          hidden
          type="file"
          accept=".xlsx"
          aria-label={text('dialog.exportConfig.add')}
          onChange={async ({ target }) => {
            // Awaited before the input is cleared, since add is still going through the input's
            // files between its requests.
            await add(target.files)
            // The same file may be chosen again.
            target.value = ''
          }}
        />
      </div>
      {sheet && (
        <>
          <Tabs
            size="small"
            activeKey={sheet.sheetName}
            items={sheets.map((one) => ({
              key: one.sheetName,
              label: (
                <span className="sheet-tab">
                  {one.sheetName}
                  {sign(one)}
                </span>
              ),
            }))}
            onChange={(name) => leaveFor(() => setSheetName(name))}
          />
          <RuleForm rule={rule} onChange={setDraft} onExampleRow={readColumns} />
        </>
      )}
      {!template && <p className="extraction-empty">{text('dialog.exportConfig.addFirst')}</p>}
    </DialogFrame>
  )
}

/** The columns stay: they are those of the sheet. */
const defaultsOf = ({ columnConfigs }: SheetRule): SheetRule => ({
  ...defaultRule,
  columnConfigs: columnConfigs.map(({ label, value }) => ({
    label,
    value: value[0] === 'rowMerge' ? value : ['default'],
  })),
})
