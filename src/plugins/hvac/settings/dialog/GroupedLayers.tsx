/*
 * Shows a list of groups beside an editable table with the layers of the chosen one, for the
 * ducts' and the pipes' dialogs alike. It keeps no state: the parent holds the chosen index and
 * collects the edits, which are told by path.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { useText } from '#ui/kit/context.ts'
import { type Column, SettingTable } from '../../../shared/settings/SettingTable.tsx'
import { hvacKeyToIntlId, hvacLayerNameToIntl } from '../../names.ts'
import type { HvacLayer } from '../defaults.ts'

export const layerColumns: readonly Column[] = [
  {
    ...{ key: 'layerName', label: 'word.name', width: 'minmax(180px, 1fr)', kind: 'text', isRequired: true },
    // Translates for display piece by piece: 'DUCT-送风-法兰' is split into three, each is looked up,
    // and the hyphens are put back.
    tell: (name: string) => name.split('-').map(hvacLayerNameToIntl).join('-'),
  },
  { key: 'color', label: 'word.color', width: '56px', kind: 'color' },
  { key: 'lineType', label: 'word.lineType', width: '150px', kind: 'line-type' },
]

interface Props {
  drawing: DbDrawing
  /** Where each group stands in the setting. */
  groups: readonly { path: string; category: string; layers: readonly HvacLayer[] }[]
  columns: readonly Column[]
  /**
   * An index into `groups`, which must exist there: the group is taken apart without a check, so
   * the list may not be empty.
   */
  chosen: number
  choose(group: number): void
  change(path: string, value: unknown): void
  chooseLineType(path: string, present: string): void
}

/** Groups at the left, the layers of the chosen one beside them. */
export function GroupedLayers({ groups, chosen, choose, ...table }: Props) {
  const text = useText()
  const word = (name: string) => text(hvacKeyToIntlId(name))
  const { path, category, layers } = groups[chosen]
  // Keyed by path, the table is built anew for another group and carries no state over from the
  // last. Its rows extend that path, as in `systemLayers.2.layers.0`.
  return (
    <div className="pipeline-setting layer-body">
      <nav aria-label={text('hvac.setting.systemSetting')}>
        {groups.map((group, i) => (
          <button
            key={group.path}
            type="button"
            aria-pressed={i === chosen}
            className={i === chosen ? 'chosen' : ''}
            onClick={() => choose(i)}
          >
            <span>{word(group.category)}</span>
          </button>
        ))}
      </nav>
      <SettingTable
        key={path}
        {...table}
        label={word(category)}
        first={text('hvac.setting.part')}
        rows={layers.map((record, i) => ({ path: `${path}.layers.${i}`, label: word(record.category), record }))}
      />
    </div>
  )
}
