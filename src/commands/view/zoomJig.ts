/*
 * Chooses the way to zoom and ends with a result that names the way and carries its data. Ways
 * that need more input run as child stages, which write their result into the jig's data before it
 * ends; A and E end at once, and P takes its view from the editor's history. The keywords that the
 * window stage offers come back through the same choice, so another way can still be taken from
 * there.
 */
import { tell } from '#common/program/notify.ts'
import type { Keyword } from '../framework/input/vocabulary.ts'
import { BaseChildStageJig } from '../framework/stages/childStageJig.ts'
import type { ZoomResult } from './zoom.ts'
import {
  ZoomCenterChildStage,
  ZoomDynamicChildStage,
  ZoomObjChildStage,
  ZoomRealtimeChildStage,
  ZoomScaleChildStage,
  ZoomWindowChildStage,
} from './zoomStages.ts'

const stages = {
  W: ZoomWindowChildStage,
  D: ZoomDynamicChildStage,
  C: ZoomCenterChildStage,
  S: ZoomScaleChildStage,
  O: ZoomObjChildStage,
  R: ZoomRealtimeChildStage,
}
/**
 * Own keys only, so that an inherited name such as toString isn't taken for a stage.
 */
const isStage = (type: string): type is keyof typeof stages => Object.hasOwn(stages, type)

const names = {
  A: 'cmd.zoom.all',
  C: 'cmd.zoom.centerOf',
  D: 'cmd.zoom.dynamic',
  E: 'cmd.zoom.extent',
  P: 'cmd.zoom.previous',
  S: 'word.scale',
  W: 'cmd.zoom.window',
  O: 'cmd.zoom.object',
  R: 'cmd.zoom.realtimeOf',
}

/** Asks what is to be seen. Without another choice two corners say it. */
export class ZoomJig extends BaseChildStageJig<ZoomResult> {
  readonly ways: Keyword[] = Object.entries(names).map(([abbreviation, intlId]) => ({
    intlId,
    abbreviation,
    handle: () => this.choose(abbreviation),
  }))

  override onPrepare(): void {
    this.choose(this.subType || 'W')
  }

  private choose(type: string): void {
    if (isStage(type)) this.changeStage(type)
    else if (type === 'A' || type === 'E') this.end({ type, data: undefined })
    else if (type === 'P') this.goBack()
  }

  private goBack(): void {
    const data = this.editor.viewHistory?.takePrevious()
    if (!data) tell('tips.zoom.noPrevious', {}, 'info')
    // With no earlier view the jig ends with undefined, and the command leaves the view as it is.
    this.end(data && { type: 'P', data })
  }

  override createChildStage(type: string) {
    const Stage = stages[type as keyof typeof stages]
    return new Stage(this, this.view, this.intl, { onEndStage: () => this.end(this.data) })
  }

  /** What was zoomed by hand stays, also when Esc ends it. */
  override confirmed(): ZoomResult | undefined {
    return this.data?.type === 'R' ? this.data : undefined
  }
}
