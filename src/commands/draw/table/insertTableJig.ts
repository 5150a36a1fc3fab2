/*
 * Shows a table at the pointer and hands over its attributes when the place is given. Its keywords
 * ask for rows, columns, column width or row height; `asked` holds the open question, and while it
 * is set, numbers are read instead of points. An accepted size rebuilds the whole table from the
 * template and is remembered for the next one, then the jig returns to asking for the place.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { getTableDefaultTemplate, TABLE_CELL_DEFAULT_MAX } from '#database/entities/table/records.ts'
import { DbTable, type TableAttrs } from '#database/entities/table/table.ts'
import { BaseJig } from '../../framework/stages/baseJig.ts'
import { newEntityAttrs } from '../../framework/commitChanges.ts'
import { lastUsed } from '../../framework/lastUsed.ts'
import type { Keyword, StepSource } from '../../framework/input/vocabulary.ts'
import { paperRatio } from '../paperRatio.ts'

type Template = ReturnType<typeof getTableDefaultTemplate>
type Size = keyof Template

const STORAGE_KEY = 'TableTemplate'

/**
 * Keys must be those of the template, because answers are written back under them. The order is
 * that of the keywords.
 */
const sizes: readonly { key: Size; intlId: string; abbreviation: string }[] = [
  { key: 'rows', intlId: 'word.rows', abbreviation: 'R' },
  { key: 'cols', intlId: 'word.columns', abbreviation: 'C' },
  { key: 'colWidth', intlId: 'cmd.table.colWidth', abbreviation: 'W' },
  { key: 'rowHeight', intlId: 'cmd.table.rowHeight', abbreviation: 'H' },
]

/** What the last table was like. */
export const lastTable = (): Template => ({
  ...getTableDefaultTemplate(),
  ...lastUsed.get<Partial<Template>>(STORAGE_KEY, {}),
})

/** Places an empty table; its size can be changed until it lies there. */
export class InsertTableJig extends BaseJig<Partial<TableAttrs>> {
  private template: Template = getTableDefaultTemplate()
  /**
   * Undefined while the place is asked for.
   */
  private asked?: Size

  override onPrepare(): void {
    const { attrs } = this
    // Sizes that weren't given are left out altogether, since a key with undefined would overwrite
    // the remembered value when spread: given only 5 rows, the columns still come from the last
    // table.
    const given = Object.fromEntries(sizes.flatMap(({ key }) => (attrs[key] === undefined ? [] : [[key, attrs[key]]])))
    this.template = { ...lastTable(), ...given }
    // Remembered from the start, even if this table is never placed.
    lastUsed.set(STORAGE_KEY, this.template)
    this.showTable()
  }

  private makeTable(): Partial<TableAttrs> {
    const { attrs, drawing, template, view } = this
    return {
      ...newEntityAttrs(drawing),
      ...(attrs.layerId && { layerId: attrs.layerId }),
      ...DbTable.buildTableAttributes({ ...template, textStyleId: drawing.currentTextStyle?.selId }),
      customedProps: { enableDrawingRatio: true, drawingRatio: paperRatio(drawing) },
      rotate: view.coordinate.currentRotate,
    }
  }

  private showTable(): void {
    // Changed sizes need new attributes throughout, and these start without the place that showAt
    // had set. That is why the table is put at the pointer again.
    this.data = this.makeTable()
    this.showAt(this.mousePos)
  }
  /**
   * When no point is found the default applies, and the table stays where it was last shown.
   */
  private showAt(position = this.data?.position): void {
    if (!this.data || !position) return
    this.data = { ...this.data, position: { x: position.x, y: position.y } }
    this.setPreviewEntity('table', { ...this.data, typeName: ObjectNameEnum.Table })
  }

  private get sizeKeywords(): Keyword[] {
    return sizes.map(({ key, intlId, abbreviation }) => ({ intlId, abbreviation, handle: () => this.ask(key) }))
  }
  private ask(key?: Size): void {
    this.asked = key
    this.resetStage()
  }

  override onStartStage(): void {
    this.setUserInputControls({ DrawAcquireInputLine: false, HideDynamicInputInfo: true })
    const { asked } = this
    if (!asked) this.setMessage(this.text('cmd.specify.Aor', { A: 'noun.point.insert' }), this.sizeKeywords)
    else {
      // `asked` is set only from this list, so an entry is found.
      const { intlId } = sizes.find(({ key }) => key === asked) as (typeof sizes)[number]
      this.setMessage(this.text(intlId), [], this.template[asked])
    }
  }

  override onUpdate(): void {
    if (this.asked) this.acquireNumber({ clearInput: false })
    else this.showAt(this.acquirePoint()?.point)
  }

  private resize(key: Size, value: number): boolean {
    const isCount = key === 'rows' || key === 'cols'
    // Checked as a candidate first, so a refused size leaves the template alone.
    const template = { ...this.template, [key]: value }
    // 2.5 is fine as a width but not as a number of rows. The cells are counted with the new
    // value: changing the rows to 20 beside 10 columns tests 200 against the limit.
    const isPossible =
      value > 0 && (!isCount || Number.isInteger(value)) && template.rows * template.cols <= TABLE_CELL_DEFAULT_MAX
    if (!isPossible) {
      // The question stays open after the hint, as `asked` isn't cleared.
      this.setHint(this.text('cmd.table.impossible', { C: TABLE_CELL_DEFAULT_MAX }))
      return false
    }
    this.template = template
    lastUsed.set(STORAGE_KEY, template)
    this.showTable()
    return true
  }

  /** An answer to a question leads back to the place. */
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    const { asked, values } = this
    // What merely follows the pointer is no answer.
    if (!asked) return Boolean(this.nextPos || values.typed)
    // Enter without a number takes the value shown in the prompt. Only an accepted size closes the
    // question.
    if (source === 'enter' && this.resize(asked, values.typed?.number ?? this.template[asked])) this.ask()
    // The stage is never left by a size; ending it would place the table.
    return false
  }
  override onStopStage(): void {
    this.end(this.data)
  }
}
