/*
 * Wraps ParamPanel for the different kinds of stairs. A changed value goes through the link
 * function of the particular panel, which returns either the adjusted values or a refusal. A
 * refusal is shown as a dialog, and ParamPanel gets undefined instead of new values. If a picture
 * is given, the current values are also drawn above the fields by means of a temporary entity.
 */
import { useMemo } from 'react'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { useKit, useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import ParamPanel, { type ParamPanelInputs } from '#ui/kit/dialogs/ParamPanel.tsx'
import type { Link } from '../../commands/stairs/linked.ts'
import { isRefusal } from '../../objects/stairs/refusal.ts'
import './stairPanel.css'

export type StairPanelInputs = DialogContentProps<ParamPanelInputs & { drawing: DbDrawing; isEditMode?: boolean }>

interface Picture {
  typeName: string
  width: number
  height: number
  /** What is drawn with these values. */
  propsOf?(params: any): object
}
type Props = StairPanelInputs & {
  link: Link<any>
  picture?: Picture
  below?: Parameters<typeof ParamPanel>[0]['below']
}

function StairPicture({ drawing, params, picture }: { drawing: DbDrawing; params: object; picture: Picture }) {
  const { typeName, width, height, propsOf } = picture
  // Building an entity and its preview is repeated only when an input changes. A propsOf created
  // anew on each render would defeat this, so it should be a function that stays the same.
  const source = useMemo(() => {
    const record = { parent_id: drawing.id, customedProps: propsOf ? propsOf(params) : params }
    return drawing.createTempEntity<DbCustomBlockEntity>(typeName, record).toPreview(width, height)
  }, [drawing, params, typeName, width, height, propsOf])
  return <img className="stair-picture" src={source} alt="" width={width} height={height} draggable={false} />
}

/** The values of a stair, of which one follows from the other. What makes no stair is refused in words. */
export function StairPanel({ link, picture, ...props }: Props) {
  const text = useText()
  const { dialogs } = useKit()
  return (
    <ParamPanel
      {...props}
      link={(params, field, value) => {
        const next = link(params, field, value)
        if (!isRefusal(next)) return next
        // A refusal with a title becomes a warning with a confirm button; one without becomes a
        // plain alert.
        const title = next.title && text(next.title)
        const message = text(next.refused, next.values)
        if (title)
          dialogs.showDialog('confirm-dialog', {
            ...{ icon: 'Warning', title, message },
            footer: [{ mode: 'confirm', intlId: 'noun.dialog.confirm' }],
          })
        else dialogs.showDialog('alert-dialog', { message })
        return undefined
      }}
      above={picture && ((params) => <StairPicture drawing={props.drawing} params={params} picture={picture} />)}
    />
  )
}
