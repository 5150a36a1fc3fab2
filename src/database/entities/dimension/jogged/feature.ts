/*
 * Bundles the jogged dimension class into the feature exported by default.
 */
import { feature } from '#common/feature.ts'
import { DbJoggedDimension } from './joggedDimension.ts'

export default feature({ classes: [DbJoggedDimension] })
