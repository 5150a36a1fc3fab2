/*
 * Shows the parameter panel for a unit, with a folding list of model data below it. A change to a
 * field goes through `linkUnit` together with the other values, and for a new symbol its
 * description is passed along too. The list below is looked up from the unit name and type in the
 * panel.
 */
import { useEditor, useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import ParamPanel, { type ParamPanelInputs } from '#ui/kit/dialogs/ParamPanel.tsx'
import { HavcFolderNameEnum } from '../../names.ts'
import { modelsOf } from '../../objects/units/models.ts'
import { linkUnit, type UnitValues } from '../../objects/units/unit.ts'

const DETAILS = ['heating', 'power', 'size', 'weight'] as const

/** The values of indoor and outdoor units, and what else is known of their model. */
export default function UnitPanel(inputs: DialogContentProps<ParamPanelInputs>) {
  const text = useText()
  const drawing = useEditor()?.drawing
  // Read from the folder of the symbol library among the fields; without a field for indoor units
  // the panel counts as one for outdoor units.
  const isIndoor = inputs.fields.some(({ library }) => library?.folder === HavcFolderNameEnum.IndoorUnit)
  const nameOf = (id: unknown) => drawing?.getSymbol(id as string)?.attrs.description as string | undefined
  return (
    <ParamPanel
      {...inputs}
      link={(params, field, value) =>
        linkUnit(isIndoor, params as UnitValues, [field, value], field === 'symbolId' ? nameOf(value) : undefined)
      }
      below={({ unitName, type }) => {
        // A type that no model of this unit has gives `undefined`, and then no details are drawn.
        const model = modelsOf(isIndoor, unitName).find((one) => one.type === type)
        return (
          model && (
            <details className="unit-details" style={{ marginTop: 8 }}>
              <summary>{text('hvac.unit.details')}</summary>
              {DETAILS.map((key) => (
                <div key={key} style={{ display: 'flex', justifyContent: 'space-between' }}>
                  <span>{text(`hvac.unit.${key}`)}</span>
                  <span>{model[key]}</span>
                </div>
              ))}
            </details>
          )
        )
      }}
    />
  )
}
