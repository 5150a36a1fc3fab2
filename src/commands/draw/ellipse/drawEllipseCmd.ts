/*
 * Runs the commands for ellipses and elliptical arcs: a jig gathers the input, and the record it
 * ends with goes to commitEntity under the command's name and entity type.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { EllipseArcRecord, EllipseRecord } from '#geometry/base/types.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitEntity } from '../shapeJig.ts'
import { EllipseArcJig, EllipseJig } from './ellipseJig.ts'

export class DrawEllipseCmd extends BaseCmd<EllipseRecord> {
  override initJig(attrs: this['attrs']) {
    return new EllipseJig(attrs)
  }

  override onEnd(ellipse?: EllipseRecord): void {
    // A jig that ends without a record stores nothing.
    if (ellipse) void commitEntity(this, 'DrawEllipseCmd', ObjectNameEnum.Ellipse, ellipse)
  }
}

export class DrawEllipseArcCmd extends BaseCmd<EllipseArcRecord> {
  override initJig(attrs: this['attrs']) {
    return new EllipseArcJig(attrs)
  }

  override onEnd(arc?: EllipseArcRecord): void {
    if (arc) void commitEntity(this, 'DrawEllipseArcCmd', ObjectNameEnum.EllipseArc, arc)
  }
}
