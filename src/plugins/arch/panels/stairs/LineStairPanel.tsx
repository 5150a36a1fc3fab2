import { Button } from 'antd'
import { useMemo, useRef } from 'react'
import { useText } from '#ui/kit/context.ts'
import type { LineStairProps } from '../../objects/stairs/straight/geoLineStair.ts'
import { linkLineStair, wholeLength, withCut } from '../../commands/stairs/straight/lineStairParams.ts'
import { ArchObjectNameEnum } from '../../shared/names.ts'
import { StairPanel, type StairPanelInputs } from './StairPanel.tsx'

const picture = { typeName: ArchObjectNameEnum.LineStair, width: 96, height: 214 }
const newPicture = { ...picture, propsOf: withCut }

/** A stair of the drawing changes when its new values are confirmed; one that is being placed follows each of them. */
export default function LineStairPanel(props: StairPanelInputs) {
  const { dialog, isEditMode } = props
  const text = useText()
  const changed = useRef<LineStairProps>(undefined)
  const own = useMemo(
    () =>
      isEditMode
        ? {
            ...dialog,
            emit(event: string, payload?: unknown) {
              if (event === 'change') changed.current = payload as LineStairProps
              else dialog.emit(event, payload)
            },
          }
        : dialog,
    [dialog, isEditMode],
  )
  const confirm = () => {
    if (changed.current) dialog.emit('change', changed.current)
    dialog.close()
  }
  return (
    <StairPanel
      {...props}
      dialog={own}
      link={(params: LineStairProps, field, value) => {
        const next = linkLineStair(params, field, value)
        return isEditMode && field === 'type' && 'type' in next ? withCut(next) : next
      }}
      picture={isEditMode ? picture : newPicture}
      below={(params) => (
        <>
          <p className="stair-length">
            {text('arch.stair.length', { length: Math.round(wholeLength(params as LineStairProps)) })}
          </p>
          {isEditMode && (
            <div className="stair-confirm">
              <Button size="small" type="primary" onClick={confirm}>
                {text('noun.dialog.confirm')}
              </Button>
            </div>
          )}
        </>
      )}
    />
  )
}
