/*
 * Registers the elliptical arc entity; it brings no messages of its own.
 */
import { feature } from '#common/feature.ts'
import { DbEllipseArc } from './ellipseArc.ts'

export default feature({ classes: [DbEllipseArc] })
