/*
 * Bundles the sheet class into a feature, without any messages.
 */
import { feature } from '#common/feature.ts'
import { DbLayout } from './layout.ts'

export default feature({ classes: [DbLayout] })
