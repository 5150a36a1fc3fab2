import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import type { LayerItem, LayerItems } from '../../settings/defaults.ts'
import { type LayersParam, layersField } from '../../shared/layersField.ts'

/** Layer items in their groups. A setting without groups is one of them. */
export type LayerGroups = Readonly<Record<string, LayerItems>>

type Names = Record<string, string>

/** In the panel each group has its name above it. */
export interface GroupedField extends LayersParam<Names> {
  group: string
  /** As it is without a setting. */
  usual: string
}

const keyOf = (group: string, item: string) => `${group}.${item}`

export interface LayersInput {
  /** What the drawing has. The panel works on a copy. */
  groups: LayerGroups
  /** Every item that there is, with its usual layers. */
  usual: LayerGroups
  isShown?(group: string, item: string): boolean
}

type Item = [group: string, item: string, value: LayerItem]

const itemsIn = ({ groups, usual }: LayersInput): Item[] =>
  Object.entries(usual).flatMap(([group, items]) =>
    Object.entries(items).map(([item, value]): Item => [group, item, { ...value, ...groups[group]?.[item] }]),
  )

/** Shows the layers of a setting, which the user types or picks in the drawing, and ends with all of them. */
export class LayersJig extends ParamsJig<Names, LayerGroups> {
  protected override readonly panelKey = 'structureLayers'
  override readonly title = this.attrs.dlgProps?.titleIntlId
  readonly fields: readonly GroupedField[]
  private readonly items: readonly Item[]

  constructor(attrs: ConstructorParameters<typeof ParamsJig>[0], input: LayersInput) {
    const items = itemsIn(input)
    // What was typed in another drawing means nothing here.
    const params = Object.fromEntries(items.map(([group, item, { value }]) => [keyOf(group, item), value]))
    super({ ...attrs, params })
    this.items = items
    this.fields = items
      .filter(([group, item]) => input.isShown?.(group, item) ?? true)
      .map(([group, item, value]) => ({
        ...layersField(this, keyOf(group, item), value),
        ...{ group, usual: input.usual[group][item].value },
      }))
  }

  override onStartStage(): void {
    this.setIsUseSnapControls(false)
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text('structure.layers.confirm'))
  }
  get result(): LayerGroups {
    const groups: Record<string, Record<string, LayerItem>> = {}
    for (const [group, item, value] of this.items)
      (groups[group] ??= {})[item] = { ...value, value: this.params[keyOf(group, item)] ?? '' }
    return groups
  }
  /** A click means nothing here. */
  override canMoveToNextStage(): boolean {
    return false
  }
  override onEnterEmpty(): void {
    this.end(this.result)
  }
  protected override onConfirmed(): void {
    this.end(this.result)
  }
}
