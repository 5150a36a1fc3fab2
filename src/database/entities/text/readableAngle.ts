import { normalizeDegrees } from '#geometry/base/angle.ts'

const TURN = 2 * Math.PI

/** 180 for a view that is turned upside down. */
function viewTurn(twistAngle: number): number {
  const twist = ((twistAngle % TURN) + TURN) % TURN
  return twist > Math.PI / 2 && twist < 1.5 * Math.PI ? 180 : 0
}

/** Angles in degrees at which texts can be read; the twist of the view is in radians. */
export const GeoText = {
  handleReversal(rotate: number, twistAngle = 0): number {
    const angle = normalizeDegrees(rotate)
    const readable = angle <= 90.001 || angle > 270.001 ? angle : angle + 180
    return (readable % 360) + viewTurn(twistAngle)
  },
  handleReversalWithoutInvert(rotate: number, twistAngle = 0): number {
    return normalizeDegrees(rotate) + viewTurn(twistAngle)
  },
} as const
