/*
 * Lets the user choose the default styles of fittings and the radius of elbows. Rows are made once
 * for the kinds and shapes that have more than one style, and a row's name serves as the name of
 * its field and as the key of the stored choice. A changed style goes to chooseStyle(), while the
 * radius goes through change() into the settings that the dialog holds.
 */
import { useState } from 'react'
import { ParamFields } from '#ui/kit/dialogs/ParamPanel.tsx'
import { UnitKinds, type UnitShape, UnitShapeEnum } from '../../names.ts'
import { unitsOf } from '../../objects/fittings/units.ts'
import type { FittingDefaultsInputs } from '../../settings/dialog/DuctSettingDialog.tsx'
import { chooseStyle, componentSelect } from '../../objects/fittings/choices.ts'
import { radiusField, styleField } from '../../objects/fittings/fields.ts'
import { unitName } from '../../objects/fittings/units.ts'

/** Where there is a choice. */
const rows = [UnitKinds.elbow, UnitKinds.airDuctTee, UnitKinds.airDuctFour].flatMap((kind) =>
  Object.values(UnitShapeEnum)
    .filter((shape) => unitsOf(kind, {}).filter((unit) => unit.shape === shape).length > 1)
    .map((shape): [typeof kind, UnitShape, string] => [kind, shape, unitName(kind, shape)]),
)

/** The styles that fittings get while ducts are drawn. Each user has his own for all drawings. */
export default function FittingDefaults({ params, change }: FittingDefaultsInputs) {
  const [chosen, setChosen] = useState(componentSelect)
  const styles = rows.map(([kind, shape, name]) => {
    return { ...styleField(kind, shape, name), message: `hvac.fitting.${kind}.${shape}` }
  })
  // Where nothing has been chosen yet, the first style of that kind and shape is shown.
  const values = Object.fromEntries(
    rows.map(([kind, shape, name]) => [
      name,
      chosen.find(({ value }) => value === name)?.category ??
        unitsOf(kind, {}).find((unit) => unit.shape === shape)?.category,
    ]),
  )
  const { elbow } = params
  return (
    <ParamFields
      fields={[...styles, radiusField]}
      values={{ ...values, curvRadius: elbow.curvRadius ?? radiusField.default }}
      onChange={(changes) => {
        for (const [name, value] of Object.entries(changes)) {
          // A name that belongs to no row is that of the radius, which is a setting of the elbows
          // and not a style.
          const row = rows.find((one) => one[2] === name)
          if (row) chooseStyle(row[0], { shape: row[1], category: value })
          else change(UnitKinds.elbow, { ...elbow, [name]: value })
        }
        // chooseStyle() stores the choice outside the state of React, so the choices are read
        // again to show the new one.
        setChosen(componentSelect())
      }}
    />
  )
}
