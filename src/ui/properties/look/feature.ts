/*
 * Puts the three look fields into the ribbon and gives each editor the LookState they read.
 */
import { feature } from '#common/feature.ts'
import { LookState } from './lookState.ts'

/**
 * Makes `look` known to the type checker; premount sets it.
 */
declare module '#common/feature.ts' {
  interface EditorParts {
    look: LookState
  }
}

/**
 * The three fields share one module, and repeated imports of it yield the same instance.
 */
const fields = () => import('./LookFields.tsx')
const component = (name: string, more = {}) => ({
  place: 'home.properties' as const,
  item: { type: 'COMPONENT' as const, component: name, width: 108, ...more },
})

/** In the ribbon: how the selected objects look, or what is drawn next. */
export default feature({
  // The state goes with its editor: unmounting disposes of it, which takes its listeners off the
  // drawing.
  premount(editor) {
    const state = new LookState(editor.drawingView)
    editor.look = state
    editor.events.unMounted.onceEventListener(() => state.dispose())
  },
  barComponents: {
    // The named component is wrapped as a default export, the shape that a lazily loaded module
    // has.
    CurrentColor: async () => ({ default: (await fields()).CurrentColor }),
    CurrentLineType: async () => ({ default: (await fields()).CurrentLineType }),
    CurrentLineWeight: async () => ({ default: (await fields()).CurrentLineWeight }),
  },
  tools: [
    component('CurrentColor', { gridAreas: '1', intlId: 'word.color' }),
    component('CurrentLineType', { gridAreas: '1', intlId: 'noun.lineType' }),
    component('CurrentLineWeight', { intlId: 'noun.lineWeight' }),
  ],
})
