import { feature } from '#common/feature.ts'
import { refusals } from '#common/protocol/refusals.ts'

/** `ApiException` names them. */
export default feature({
  messages: Object.fromEntries(
    Object.entries(refusals).map(([code, { status, ...texts }]) => [`refusal.${code}`, texts]),
  ),
})
