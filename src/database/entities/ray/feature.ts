import { feature } from '#common/feature.ts'
import { DbRay } from './ray.ts'

export default feature({
  classes: [DbRay],
})
