/*
 * Exports a feature whose one class is the diametric dimension.
 */
import { feature } from '#common/feature.ts'
import { DbDiametricDimension } from './diametricDimension.ts'

export default feature({ classes: [DbDiametricDimension] })
