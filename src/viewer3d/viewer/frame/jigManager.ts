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
    if (!jig || !takesPointer(jig) || jig === this.current) return
    this.active = [...this.active.filter((other) => other !== jig), jig]
    jig.takePointer()
  }

  /** Whoever had the pointer before has it again, with what it lets one pick. */
  private giveBack(): void {
    if (this.current) this.current.takePointer()
    else this.view.selectJig.selectType = []
  }

  /** Who hears the pointer now. */
  get current(): BaseJig | undefined {
    return this.active.at(-1)
  }

  clearJig(id: JIGID): void {
    const jig = this.jigs.get(id)
    this.active = this.active.filter((other) => other !== jig)
    jig?.clearJig()
    this.giveBack()
  }

  destroyJig(id: JIGID): void {
    const jig = this.jigs.get(id)
    this.active = this.active.filter((other) => other !== jig)
    this.jigs.delete(id)
    jig?.destroyJig()
    this.giveBack()
  }

  updateJigAttr(id: JIGID, attr: JigAttr): void {
    const jig = this.jigs.get(id)
    jig?.updateAttr(attr)
    // A panel may be used by the keyboard while the pointer speaks to another tool.
    if (jig && jig !== this.current && takesPointer(jig)) this.giveBack()
  }

  dispose(): void {
    for (const id of [...this.jigs.keys()]) this.destroyJig(id as JIGID)
  }
}
