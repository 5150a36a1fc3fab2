/*
 * Makes symbols known to drawings that are given this feature.
 */
import { feature } from '#common/feature.ts'
import { DbSymbol } from './symbol.ts'

export default feature({ classes: [DbSymbol] })
