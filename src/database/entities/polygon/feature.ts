/*
 * Registers the polygon entity class, without messages of its own.
 */
import { feature } from '#common/feature.ts'
import { DbPolygon } from './polygon.ts'

export default feature({ classes: [DbPolygon] })
