import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { UpdateUnitsJig } from '#commands/settings/updateUnitsJig.ts'
import { type UnitsData, unitKeys } from './unitChoices.ts'

/**
 * With `props` it writes them into the drawing, else its dialog asks for them. Whoever brings an `externalUI` is told a
 * direction that the user picks.
 */
export default class UnitsCmd extends BaseCmd<{ angleBase: number }> {
  override initJig(attrs: this['attrs']): UpdateUnitsJig | undefined {
    if (attrs.externalUI) return new UpdateUnitsJig(attrs)
    if (attrs.props) this.write(attrs.props)
    return undefined
  }

  private write(props: UnitsData): void {
    const { drawing } = this
    const known = Object.fromEntries(
      unitKeys.flatMap((key) => (Number.isFinite(props[key]) ? [[key, props[key]]] : [])),
    )
    void commitChanges(this, 'units', [drawing], (transaction) => {
      drawing.updateAttrs((draft) => {
        draft.systemVariable = { ...draft.systemVariable, ...known }
      })
      transaction.updateEntity(drawing)
    })
  }
}
