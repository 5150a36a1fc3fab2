/*
 * Draws the pages of the settings and writes each change to its owner at once. Most fields come
 * from row tables: Rows labels each row, and Control picks the field by the row's shape, reads
 * with valueOf and writes with onSetting. Theme, language, spacing, polar angles and snap kinds
 * have fields of their own. The components read the settings from the editor while rendering
 * instead of keeping copies, so the subscription in SettingsDialog is what makes them show a
 * change. The same pages appear in a float panel on touch devices and in a dialog elsewhere.
 */
import { Button, Checkbox, Input, Tabs } from 'antd'
import { type ReactNode, useId, useState } from 'react'
import { snapKinds } from '#commands/snap/kinds.ts'
import { readDevice } from '#common/page/device.ts'
import { plainForm, wholeForm } from '#common/numbers/numberForms.ts'
import { chooseLanguage, LANGUAGE_LOCALES } from '#common/program/messages.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import ColorField from '../fields/ColorField.tsx'
import { OptionsField } from '../fields/FieldSelect.tsx'
import { FormedNumber, PlainNumberField } from '../fields/NumberFields.tsx'
import SwitchField from '../fields/SwitchField.tsx'
import { useEditor, useEventCount, useEventValue, usePage, useText } from '../kit/context.ts'
import { DialogFrame } from '../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { FloatPanel } from '../kit/dialogs/FloatPanel.tsx'
import { restoreLayout } from './restoreLayout.ts'
import {
  addPolarAngle,
  displayRows,
  drawingRows,
  getPulgin,
  gridRows,
  inputRows,
  onSetting,
  type SettingRow,
  toggleSnapKind,
  trackingRows,
  valueOf,
} from './settingRows.ts'
import './settings.css'

/**
 * These keys also form the titles, as settings.page.display does, so a new page needs a message as
 * well as an entry in contents.
 */
type Page = 'display' | 'input' | 'bars' | 'snapping'

interface Inputs {
  /**
   * Left out, it means all pages; with exactly one, the tabs are dropped.
   */
  pages?: readonly Page[]
  /**
   * Sets the starting tab only, since Tabs takes it as defaultActiveKey and does not follow later
   * changes. With a single page it has no effect.
   */
  firstPage?: Page
}

/**
 * The child is a function because the id must reach the field inside it: only when the field
 * carries that id does a click on the label find it. useId keeps the ids apart when several fields
 * are on the page.
 */
function Labelled({ label, children }: { label: string; children(id: string): ReactNode }) {
  const id = useId()
  return (
    <div>
      <label htmlFor={id}>{label}</label>
      {children(id)}
    </div>
  )
}

/**
 * The order of the checks matters: a row with children becomes a choice whatever its kind, and a
 * row with neither children nor a known kind becomes a switch.
 */
function Control({ row, id, editor }: { row: SettingRow; id: string; editor: VelmoraEditor2d }) {
  const text = useText()
  const { objectKey, kind, children, min, max, unit } = row
  // The type of the value depends on objectKey, which the compiler cannot follow. The cast lets
  // one value fit every field below, so nothing checks that a row's kind matches what is stored.
  const value = valueOf(editor, objectKey) as never
  const field = { id, value, onChange: (next: unknown) => onSetting(editor, objectKey, next) }
  if (children) {
    // Values need not be strings: the row for the top bar in Bars offers false and true.
    const options = children.map((one) => ({ value: one.value, label: text(one.intlId) }))
    return <OptionsField {...field} options={options} />
  }
  if (kind === 'color') return <ColorField {...field} first={[]} />
  if (kind === 'whole') return <FormedNumber {...field} form={wholeForm} field={{ min, max, unit }} />
  if (kind === 'number') return <PlainNumberField {...field} field={{ min, max, unit }} />
  // Without a choice of its own a tab of the left bar is shown.
  return <SwitchField {...field} value={value ?? true} />
}

/**
 * A row's own intlId wins over the label derived from its key. objectKey serves as the React key,
 * so it must be unique within one table.
 */
function Rows({ rows, editor }: { rows: readonly (SettingRow & { intlId?: string })[]; editor: VelmoraEditor2d }) {
  const text = useText()
  return (
    <div className="param-fields">
      {rows.map((row) => (
        <Labelled key={row.objectKey} label={text(row.intlId ?? `settings.${nameOf(row)}`)}>
          {(id) => <Control row={row} id={id} editor={editor} />}
        </Labelled>
      ))}
    </div>
  )
}

/**
 * Turns basicSystemSetting.regular.isSimpleMode into isSimpleMode, which Rows looks up as
 * settings.isSimpleMode. Only a prefix at the very start is cut; deeper parts stay, so that
 * polar.isActive and ortho.isActive keep separate labels.
 */
const nameOf = ({ objectKey }: SettingRow) => objectKey.replace(/^(basicSystemSetting\.regular|snapSetting)\./, '')

function Display({ editor }: { editor: VelmoraEditor2d }) {
  const text = useText()
  const { app, theme } = usePage()
  // The theme belongs to the page and not to the editor's settings, so its own changed event is
  // followed here. Without a theme the field shows no choice.
  const shown = useEventValue(theme?.changed, () => theme?.name)
  // Undefined when the current locale is not in the list; then any language picked counts as a
  // change.
  const language = LANGUAGE_LOCALES.find(({ locale }) => locale === app.intl.locale)?.lang
  return (
    <>
      <div className="param-fields">
        <Labelled label={text('settings.theme')}>
          {(id) => (
            <OptionsField
              id={id}
              value={shown}
              options={(['light', 'dark'] as const).map((name) => ({ value: name, label: text(`menu.theme.${name}`) }))}
              onChange={(name) => name && theme?.choose(name)}
            />
          )}
        </Labelled>
        <Labelled label={text('menu.language')}>
          {(id) => (
            <OptionsField
              id={id}
              value={language}
              options={LANGUAGE_LOCALES.map(({ lang, name }) => ({ value: lang, label: name }))}
              onChange={(lang) => {
                // Picking the current language again must not reload the page.
                if (!lang || lang === language) return
                // Has to come before the reload, which discards the state of the running page.
                chooseLanguage(lang)
                location.reload()
              }}
            />
          )}
        </Labelled>
      </div>
      <Rows rows={displayRows} editor={editor} />
      <h4>{text('settings.ofDrawing')}</h4>
      <Rows rows={drawingRows} editor={editor} />
    </>
  )
}

function Bars({ editor, leave }: { editor: VelmoraEditor2d; leave(dialog: string): void }) {
  const text = useText()
  const { app } = usePage()
  // A boolean shown as two named options instead of a switch: Control tests children first, so no
  // kind is needed.
  const top: SettingRow = {
    objectKey: 'basicSystemSetting.regular.isSimpleMode',
    children: [
      { value: false, intlId: 'menu.toolbars.ribbon' },
      { value: true, intlId: 'menu.toolbars.own' },
    ],
  }
  return (
    <>
      <Rows rows={[top]} editor={editor} />
      <h4>{text('settings.disciplines')}</h4>
      <Rows rows={getPulgin(app.menus.leftBarConfigGroup)} editor={editor} />
      <p className="settings-buttons">
        <Button onClick={() => leave('customLeftBar')}>{text('cmd.customLeftBar')} …</Button>
        <Button onClick={() => leave('hotkey-list-dialog')}>{text('cmd.hotKeyManager')} …</Button>
        <Button onClick={() => restoreLayout(app)}>{text('settings.customLayout')}</Button>
      </p>
    </>
  )
}

/** Both directions of a distance, of which one follows the other while they are tied. */
function Spacing({ kind, editor }: { kind: 'gridSpace' | 'catchSpace'; editor: VelmoraEditor2d }) {
  const text = useText()
  const space = editor.systemSetting.snapSetting.grid[kind]
  // Taken from the values once, when the field mounts. With 10 and 10 it starts tied; after
  // unticking it stays untied although both are still equal, so that one can then be changed
  // alone.
  const [isTied, setTied] = useState(space.x === space.y)
  // The patch names just the axes that change, so it relies on updateSnapSetting merging it into
  // the rest. Typing 5 for X sends x 5 and y 5 while tied, and x 5 alone otherwise.
  const change = (next: Partial<typeof space>) => editor.systemSetting.updateSnapSetting({ grid: { [kind]: next } })
  return (
    <Labelled label={text(`settings.grid.${kind}`)}>
      {(id) => (
        <span className="settings-spacing">
          {(['x', 'y'] as const).map((xy) => (
            <FormedNumberAbove0
              key={xy}
              id={xy === 'x' ? id : undefined}
              label={xy === 'y' ? `${text(`settings.grid.${kind}`)} Y` : undefined}
              unit={xy.toUpperCase()}
              value={space[xy]}
              onChange={(value) => change(isTied ? { x: value, y: value } : { [xy]: value })}
            />
          ))}
          <Checkbox
            checked={isTied}
            onChange={({ target }) => {
              setTied(target.checked)
              // Tying makes Y follow X: 10 and 20 become 10 and 10. Untying writes nothing.
              if (target.checked) change({ y: space.x })
            }}
          >
            X = Y
          </Checkbox>
        </span>
      )}
    </Labelled>
  )
}

/**
 * Number.MIN_VALUE is the smallest positive double, not a negative number, so as a lower bound it
 * shuts out 0 while letting tiny fractions through.
 */
function FormedNumberAbove0(props: {
  id?: string
  label?: string
  unit: string
  value: number
  onChange(value: number): void
}) {
  // The unit goes into the nested field prop with the bounds; the rest is passed on unchanged.
  const { unit, ...field } = props
  return (
    <FormedNumber
      {...field}
      form={plainForm}
      field={{ min: Number.MIN_VALUE, max: 1e9, unit }}
      wrong="dialog.snapSetting.errNumTips"
    />
  )
}

function PolarAngles({ editor }: { editor: VelmoraEditor2d }) {
  const text = useText()
  const { polar } = editor.systemSetting.snapSetting
  const [typed, setTyped] = useState('')
  const [exists, setExists] = useState(false)
  // Sends the whole new list, for adding as well as for removing.
  const set = (customDeltaAngles: number[]) => editor.systemSetting.updateSnapSetting({ polar: { customDeltaAngles } })
  // Runs on Enter and on leaving the field. The text is emptied whatever the outcome, so the blur
  // after Enter finds nothing typed and neither adds again nor wipes the message about a
  // duplicate. Without angles in the result nothing is stored.
  const add = () => {
    const { angles, exists: isThere } = addPolarAngle(polar, typed)
    setExists(isThere)
    setTyped('')
    if (angles) set(angles)
  }
  const { default: step, list } = polar.deltaAngle
  // A step that is not among the listed ones is put in front, so that the field can show it: step
  // 7 with 90 and 45 gives 7, 90, 45.
  const steps = list.includes(step) ? list : [step, ...list]
  return (
    <div className="param-fields">
      <Labelled label={text('settings.polar.step')}>
        {(id) => (
          <OptionsField
            id={id}
            value={step}
            options={steps.map((angle) => ({ value: angle, label: `${angle}°` }))}
            onChange={(angle) =>
              editor.systemSetting.updateSnapSetting({ polar: { deltaAngle: { default: angle } } }, 'setPolarAngle')
            }
          />
        )}
      </Labelled>
      <Labelled label={text('settings.polar.own')}>
        {(id) => (
          <span className="settings-angles">
            {polar.customDeltaAngles.map((angle) => (
              <Button
                key={angle}
                size="small"
                title={text('settings.polar.remove')}
                onClick={() => set(polar.customDeltaAngles.filter((other) => other !== angle))}
              >
                {angle}° ×
              </Button>
            ))}
            <Input
              id={id}
              size="small"
              inputMode="decimal"
              placeholder={text('settings.polar.add')}
              value={typed}
              onChange={({ target }) => setTyped(target.value)}
              onPressEnter={add}
              onBlur={() => typed && add()}
            />
            {exists && (
              <span className="field-wrong" role="alert">
                {text('settings.polar.exists')}
              </span>
            )}
          </span>
        )}
      </Labelled>
    </div>
  )
}

function Snapping({ editor }: { editor: VelmoraEditor2d }) {
  const text = useText()
  const { isActive, snapOptions } = editor.systemSetting.snapSetting.objectSnap
  // Carries either the main switch or the list of kinds, so turning snapping off does not touch
  // which kinds are ticked.
  const change = (objectSnap: { isActive?: boolean; snapOptions?: string[] }) =>
    editor.systemSetting.updateSnapSetting({ objectSnap }, 'objectSnap')
  return (
    <>
      <Checkbox checked={isActive} onChange={({ target }) => change({ isActive: target.checked })}>
        {text('footbar.objectSnap.help')}
      </Checkbox>
      <div className="settings-kinds">
        {snapKinds.map((kind) => (
          <Checkbox
            key={kind}
            checked={snapOptions.includes(kind)}
            onChange={() => change({ snapOptions: toggleSnapKind(snapOptions, kind) })}
          >
            {text(`noun.snap.${kind}`)}
          </Checkbox>
        ))}
      </div>
      <h4>{text('settings.tracking')}</h4>
      <Rows rows={trackingRows} editor={editor} />
      <PolarAngles editor={editor} />
      <h4>{text('footbar.grid')}</h4>
      <Rows rows={gridRows} editor={editor} />
      <div className="param-fields">
        <Spacing kind="gridSpace" editor={editor} />
        <Spacing kind="catchSpace" editor={editor} />
      </div>
    </>
  )
}

/** Every change is in force at once, so there is nothing to confirm. */
export default function SettingsDialog({ dialog, pages, firstPage }: DialogContentProps<Inputs>) {
  const text = useText()
  const { dialogs } = usePage()
  const editor = useEditor()
  // Called for the redraw it causes, not for its result. It must stay above the early return, as
  // hooks may not be skipped, and hence has to accept a missing editor.
  useEventCount(editor?.events.systemSettingChanged)
  if (!editor) return null
  /** One window at a time: this one comes back after the other. */
  const leave = (key: string) => {
    // Closes before the other dialog is shown. The callback reacts to the closed event alone and
    // reopens at the bars page, where both buttons that call leave stand.
    dialog.close()
    dialogs.showDialog(key, { editor }, (event) => {
      if (event === 'closed') dialogs.showDialog('setting-dialog', { firstPage: 'bars' })
    })
  }
  // The order of these entries is the order of the tabs when no pages are given. Building all the
  // elements is cheap: a page's component runs only once its element is placed in the output.
  const contents: Record<Page, ReactNode> = {
    display: <Display editor={editor} />,
    input: <Rows rows={inputRows} editor={editor} />,
    bars: <Bars editor={editor} leave={leave} />,
    snapping: <Snapping editor={editor} />,
  }
  const pageOf = (key: Page) => <div className="settings-page">{contents[key]}</div>
  const shown = pages ?? (Object.keys(contents) as Page[])
  // A single page takes the ordinary dialog even on a tablet or phone, because the float panel is
  // used for more than one page only.
  const { isPad, isPhone } = readDevice()
  // Fingers need the drawing beside it, where every change can be seen.
  if (shown.length > 1 && (isPad || isPhone))
    return (
      <FloatPanel
        dialog={dialog}
        title={text('menu.settings')}
        first={firstPage}
        items={shown.map((key) => ({ key, name: text(`settings.page.${key}`), content: pageOf(key) }))}
      />
    )
  return (
    <DialogFrame dialog={dialog} name="settings" header={{ titleIntlId: 'menu.settings' }} footer={false} width={520}>
      {shown.length === 1 ? (
        pageOf(shown[0])
      ) : (
        <Tabs
          size="small"
          defaultActiveKey={firstPage}
          items={shown.map((page) => ({
            key: page,
            label: text(`settings.page.${page}`),
            children: pageOf(page),
          }))}
        />
      )}
    </DialogFrame>
  )
}
