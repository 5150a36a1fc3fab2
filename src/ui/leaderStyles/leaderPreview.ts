import { ObjectNameEnum } from '#common/objectTypes.ts'
import { formatMessage } from '#common/program/messages.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { drawPreview } from '#database/entities/block/previewImage.ts'
import type { LeaderInfo } from '#database/entities/mleader/style.ts'
import { deltaOf } from '#database/entities/text/delta.ts'

/** As wide and high as the frame in which it is shown, and twice as fine. */
const SIZE = { width: 800, height: 240 }
/** Of the leader, in arrow sizes. */
const LENGTH = 4

/** A multileader in the style with these values. Empty where nobody draws. */
export async function getMleaderPreview(drawing: DbDrawing, leaderInfo: LeaderInfo): Promise<string> {
  const style = drawing.createTempEntity(ObjectNameEnum.MLeaderStyle, { name: '', leaderInfo })
  drawing.tempMLeaderStyleMap.set(style.cid, style)
  try {
    const { arrowSize, leaderType } = leaderInfo.leaderFormat
    const { landingGap, scale } = leaderInfo.leaderStructure
    const length = (LENGTH * (arrowSize || 1) + (landingGap ?? 0)) * (scale || 1)
    const leader = drawing.createTempEntity(ObjectNameEnum.MLeader, {
      styleId: style.cid,
      layerId: drawing.currentLayer?.selId,
      color: '7',
      leaders: leaderType ? [[[{ x: 0, y: 0 }]]] : [[[]]],
      conectBasePoint: { x: length, y: length / 2 },
      rotate: 0,
      textContent: deltaOf(formatMessage('noun.defaultText')),
    })
    return drawPreview(drawing, [leader], SIZE)
  } finally {
    drawing.tempMLeaderStyleMap.delete(style.cid)
  }
}
