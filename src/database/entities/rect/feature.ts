/*
 * Offers the rectangle entity as a feature for drawings.
 */
import { feature } from '#common/feature.ts'
import { DbRect } from './rect.ts'

export default feature({ classes: [DbRect] })
