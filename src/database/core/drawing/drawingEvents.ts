import { EventManager } from '#common/events.ts'
import type { CommentRecord } from '#common/protocol/comments.ts'
import type { Point } from '#geometry/base/types.ts'
import type { DbEntity } from '../objects/entity.ts'
import type { DbIcon } from '../objects/icon.ts'
import type { DbObject } from '../objects/object.ts'
import type { ObjectAttrs } from '../objects/record.ts'

type OneOrMore = DbEntity | DbEntity[]

/** One applied change, as the listeners of `onCompleteCommit` receive it. */
export interface ActionItem {
  action: 'create' | 'update' | 'destroy'
  type: string
  payload: ObjectAttrs
  entity?: DbObject
  oldEntityAttrs?: ObjectAttrs
}

export interface ModelsToImage {
  models: DbEntity[]
  imageWidth: number
  imageHeight: number
  background?: string
  /** The listener writes the picture here before the dispatch returns. */
  resImage: string
}

export function createDrawingEvents() {
  return {
    lockChange: new EventManager<[locked: boolean]>(),
    onChangeActiveLayout: new EventManager<[{ oldIndex: number; newIndex: number }]>(),
    onChangeActiveViewport: new EventManager<[viewport: DbObject]>(),
    onAddEntity: new EventManager<[entities: OneOrMore]>(),
    /** New ones whose identifiers came late: only now it is known what lies above them. */
    onNumbered: new EventManager<[objects: DbObject[]]>(),
    /** With an offset when they were moved by so much and are otherwise as they were. */
    onUpdateEntity: new EventManager<[entities: OneOrMore, offset?: Point]>(),
    onDestroyEntity: new EventManager<[entities: DbEntity[]]>(),
    onStartRender: new EventManager(),
    onRerenderEntity: new EventManager<[entities: DbEntity[]]>(),
    onStopRender: new EventManager(),
    onRerenderView: new EventManager(),
    onClearPreview: new EventManager<[container: 'preview' | 'temp']>(),
    onSystemSettingChange: new EventManager(),
    onAddIcon: new EventManager<[icons: DbIcon[]]>(),
    onRemoveIcon: new EventManager<[icons: DbIcon[]]>(),
    onMoveIcon: new EventManager<[icon: DbIcon, to: Point]>(),
    onResetSelect: new EventManager<[entities: OneOrMore]>(),
    onRerenderSelect: new EventManager<[entities: OneOrMore]>(),
    onRerenderAssistantEntityIfSelected: new EventManager<[entities: DbEntity[]]>(),
    onCompleteSelect: new EventManager<[entities: DbEntity[]]>(),
    onTempTrackStatusChange: new EventManager<[on: boolean]>(),
    onCompleteCommit: new EventManager<[actions: ActionItem[], commandName: string]>(),
    onCommitDataLoading: new EventManager<[{ isShow: boolean }]>(),
    externalReferenceLoadingProgress: new EventManager<[{ percentage: number }]>(),
    drawingRenderError: new EventManager(),
    modelsToImage: new EventManager<[request: ModelsToImage]>(),
    onDimStyleUpdate: new EventManager(),
    onTextStyleUpdate: new EventManager(),
    onMleaderStyleUpdate: new EventManager(),
    onAddComment: new EventManager<[comment: unknown]>(),
    onChangePreviewComment: new EventManager<[comment: unknown]>(),
    /** What a panel has made of the place that a comment jig gave it. */
    acceptComment: new EventManager<[answer: { data: CommentRecord }]>(),
    /** A part of the comment was taken away in its panel. Without an index it was no part yet. */
    deleteComment: new EventManager<[answer: { data?: { index?: number } }]>(),
    /** The panel was left without an answer. */
    cancelComment: new EventManager<[answer?: unknown]>(),
    afterDestroyCmd: new EventManager<[entities: DbEntity[]]>(),
    mobileClickDrawing: new EventManager(),
    onStartEditBlock: new EventManager(),
    onStopEditBlock: new EventManager<[extractId: string]>(),
    /** Layers changed in a way that selectors and panels show. */
    onLayersChanged: new EventManager(),
  }
}

export type DrawingEvents = ReturnType<typeof createDrawingEvents>
