import type { JIGID } from '../../model/ids.ts'
import type { FileView } from '../fileView.ts'
import { BaseJig, type JigAttr, type JigClass, takesPointer } from './baseJig.ts'

/** The living tools by their names. */
export class JigManager {
  private readonly jigs = new Map<string, BaseJig>()
  /** Those that the pointer may speak to, the present one last. */
  private active: BaseJig[] = []

  constructor(
    private readonly view: FileView,
    private readonly classes: ReadonlyMap<string, JigClass>,
  ) {}

  /** The living tool, made when there is none. A name that no tool has gives one that only keeps its panel's values. */
  createJig<J extends BaseJig = BaseJig>(id: JIGID): J {
    let jig = this.jigs.get(id)
    if (!jig) {
      jig = new (this.classes.get(id) ?? BaseJig)(this.view)
      this.jigs.set(id, jig)
      jig.init()
    }
    this.activeJig(id)
    return jig as J
  }

  getJig<J extends BaseJig = BaseJig>(id: JIGID): J | undefined {
    return this.jigs.get(id) as J | undefined
  }

  /** Gives the pointer to a tool. */
  activeJig(id: JIGID): void {
    const jig = this.jigs.get(id)
    if (jig && takesPointer(jig)) this.active = [...this.active.filter((other) => other !== jig), jig]
  }

  /** Who hears the pointer now. */
  get current(): BaseJig | undefined {
    return this.active.at(-1)
  }

  clearJig(id: JIGID): void {
    const jig = this.jigs.get(id)
    this.active = this.active.filter((other) => other !== jig)
    jig?.clearJig()
  }

  destroyJig(id: JIGID): void {
    const jig = this.jigs.get(id)
    this.active = this.active.filter((other) => other !== jig)
    this.jigs.delete(id)
    jig?.destroyJig()
  }

  updateJigAttr(id: JIGID, attr: JigAttr): void {
    this.jigs.get(id)?.updateAttr(attr)
  }

  dispose(): void {
    for (const id of [...this.jigs.keys()]) this.destroyJig(id as JIGID)
  }
}
