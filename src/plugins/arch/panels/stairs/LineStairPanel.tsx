/*
 * Sets up the shared StairPanel for line stairs, with a picture above the fields and the rounded
 * whole length below.
 */
import { useText } from '#ui/kit/context.ts'
import type { LineStairProps } from '../../objects/stairs/straight/geoLineStair.ts'
import { linkLineStair, wholeLength, withCut } from '../../commands/stairs/straight/lineStairParams.ts'
import { ArchObjectNameEnum } from '../../shared/names.ts'
import { StairPanel, type StairPanelInputs } from './StairPanel.tsx'

const picture = { typeName: ArchObjectNameEnum.LineStair, width: 96, height: 214 }
/**
 * While a stair is not in edit mode its picture is drawn through withCut.
 */
const newPicture = { ...picture, propsOf: withCut }

export default function LineStairPanel(props: StairPanelInputs) {
  const { isEditMode } = props
  const text = useText()
  return (
    <StairPanel
      {...props}
      link={(params: LineStairProps, field, value) => {
        const next = linkLineStair(params, field, value)
        // In edit mode the picture leaves withCut out, so a change of type applies it to the
        // values themselves. A result without a type passes through unchanged.
        return isEditMode && field === 'type' && 'type' in next ? withCut(next) : next
      }}
      picture={isEditMode ? picture : newPicture}
      below={(params) => (
        <p className="stair-length">
          {text('arch.stair.length', { length: Math.round(wholeLength(params as LineStairProps)) })}
        </p>
      )}
    />
  )
}
