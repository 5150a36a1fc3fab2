/*
 * Registers the comments with the program: panels, a bar component, icons, messages and the UI of
 * the createComment command. Panels and the bar component stand behind import functions, so their
 * code loads only when one is called. The store that premount puts on an editor is the one
 * PlaceComment later takes from it.
 */
import { feature } from '#common/feature.ts'
import { DlgKeyEnum } from '#common/program/panelKeys.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import { CommentStore } from './commentStore.ts'
import { commentMessages } from './messages.ts'
import { PlaceComment } from './placeComment.ts'

/**
 * Filled by premount only when the drawing has an id, so readers such as PlaceComment use it with
 * a question mark.
 */
declare module '#common/feature.ts' {
  interface EditorParts {
    comments: CommentStore
  }
}

declare module '#ui/kit/state/pageState.ts' {
  interface PageStates {
    commentPanelVisible: boolean
  }
}

export default feature({
  panels: {
    'frame.comments': () => import('./Comments.tsx'),
    [DlgKeyEnum.HAND_DRAW_COMMENT]: () => import('./HandDrawBar.tsx'),
    [DlgKeyEnum.VOICE_COMMENT]: () => import('./VoicePanel.tsx'),
  },
  barComponents: { CommentMenu: () => import('./CommentMenu.tsx') },
  // One PlaceComment serves each run of the command, so it takes the store anew in showModal and
  // lets go of it in onCleanup.
  init: (app: VelmoraApp) =>
    app.registerCmdExternalUI({ cmd: 'createComment', key: 'createComment', externalUI: new PlaceComment() }),
  premount(editor: VelmoraEditor2d) {
    if (editor.drawing.id) editor.comments = new CommentStore(editor.drawing)
  },
  icons: {
    commentVoice: 'M12 3.5a3 3 0 0 0-3 3v5a3 3 0 0 0 6 0v-5a3 3 0 0 0-3-3M5.5 11.5a6.5 6.5 0 0 0 13 0M12 18v3',
    commentPlay: 'M8 5.5v13l10-6.5z',
    commentPause: 'M8.5 6v12M15.5 6v12',
    commentEraser: 'M9 19.5 4 14.5 14 4.5l6 6-9 9zM9 9.5l6 6M9 19.5h11',
  },
  messages: commentMessages,
})
