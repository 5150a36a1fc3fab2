import { EventManager } from '#common/events.ts'
import { projectEndpoints, type Resource, type Structure } from '#common/protocol/projects.ts'
import type { HttpClient } from '#database/api/httpClient.ts'
import { formatDataToTreeNode, type ResourceNode, type Sorting, sortList } from './nodes.ts'

/** A group of projects. */
export interface LeftItem {
  id: 'mine' | 'company/projects' | 'collaborate'
  intlId: string
  icon: string
}

const baseMenu: readonly LeftItem[] = [
  { id: 'mine', intlId: 'menu.myProjects', icon: 'ProjectBuild' },
  { id: 'company/projects', intlId: 'menu.companyProjects', icon: 'general' },
  { id: 'collaborate', intlId: 'menu.collaborateProject', icon: 'linkIcon' },
]

/** Without a choice all groups, else those that are named, in that order. */
export const genLeftMenu = (customMenu: readonly string[] = []): LeftItem[] =>
  customMenu.length ? customMenu.flatMap((id) => baseMenu.find((item) => item.id === id) ?? []) : [...baseMenu]

export interface BrowserOptions {
  http: Pick<HttpClient, 'call'>
  account: string
  customMenu?: readonly string[]
  /** Drawings are shown, and can be chosen. */
  allowDrawing?: boolean
}

/** What can't be had is said where it would stand. */
export const QUIET = { silent: true }

/** Projects and what lies in them, level by level as it is wanted. */
export class ProjectBrowser {
  readonly changed = new EventManager()
  readonly menu: readonly LeftItem[]
  active: LeftItem
  loading = false
  /** Nothing could be had. */
  failed = false
  projects: readonly ResourceNode[] = []
  readonly nodes = new Map<string, ResourceNode>()
  readonly children = new Map<string, readonly ResourceNode[]>()
  expanded: readonly string[] = []
  /** What a search for drawings has found, in place of the tree. */
  found?: readonly ResourceNode[]
  sorting: Sorting = 'Name_Asc'
  projectWord = ''
  /** An answer for what was asked before counts for nothing. */
  private turn = 0

  constructor(private readonly options: BrowserOptions) {
    this.menu = genLeftMenu(options.customMenu)
    ;[this.active] = this.menu
  }

  private know(node: ResourceNode): ResourceNode {
    this.nodes.set(node.id, node)
    return node
  }

  private async latest<T>(work: Promise<T>): Promise<T | undefined> {
    const turn = ++this.turn
    this.loading = true
    this.failed = false
    this.changed.dispatch()
    try {
      const answer = await work
      return turn === this.turn ? answer : undefined
    } catch (error) {
      if (turn !== this.turn) return undefined
      console.warn(error)
      this.failed = true
      return undefined
    } finally {
      if (turn === this.turn) {
        this.loading = false
        this.changed.dispatch()
      }
    }
  }

  private async getProjectsByGroup({ id }: LeftItem): Promise<Resource[]> {
    const { http, account } = this.options
    if (id === 'mine')
      return (await http.call(projectEndpoints.ownProjects, { path: { account } }, QUIET)).result.items ?? []
    if (id === 'company/projects')
      return (await http.call(projectEndpoints.publicProjects, { query: {} }, QUIET)).result as Resource[]
    return (
      (await http.call(projectEndpoints.sharedProjects, { query: { only_template: false } }, QUIET)).result.items ?? []
    )
  }

  async setActiveLeftItem(item: LeftItem): Promise<void> {
    this.active = item
    this.projects = []
    this.found = undefined
    this.expanded = []
    this.children.clear()
    const records = await this.latest(this.getProjectsByGroup(item))
    if (!records) return
    this.projects = records.map((record) => this.know(formatDataToTreeNode(record)))
    this.changed.dispatch()
  }

  /** One level, from the server when it isn't known. */
  async getChildrenNodes(id: string): Promise<readonly ResourceNode[]> {
    const known = this.children.get(id)
    const parent = this.nodes.get(id)
    if (known || !parent || parent.isLeaf) return known ?? []
    const { active } = this
    const { folders, drawings } = await this.getProjectOrFolderStructure(parent)
    const project = this.nodes.get(parent.projectId)
    const nodes = [...folders, ...drawings].map((record) => this.know(formatDataToTreeNode(record, parent, project)))
    if (active === this.active) {
      this.children.set(id, nodes)
      this.changed.dispatch()
    }
    return nodes
  }

  private async getProjectOrFolderStructure({ id, type }: ResourceNode): Promise<Structure> {
    const endpoint = type === 'project' ? projectEndpoints.projectStructure : projectEndpoints.folderStructure
    return (await this.options.http.call(endpoint, { path: { id } }, QUIET)).result
  }

  setExpanded(ids: readonly string[]): void {
    this.expanded = ids
    this.changed.dispatch()
  }

  setSorting(sorting: Sorting): void {
    this.sorting = sorting
    this.changed.dispatch()
  }

  handleSearchProject(word: string): void {
    this.projectWord = word
    this.found = undefined
    this.turn++
    this.loading = false
    this.changed.dispatch()
  }

  /** Drawings by a part of their name, wherever they lie. */
  async handleSearchFile(word: string): Promise<void> {
    const keyWord = word.trim()
    if (!keyWord) return this.handleSearchProject('')
    const answer = await this.latest(
      this.options.http.call(projectEndpoints.searchResources, { body: { keyWord } }, QUIET),
    )
    if (!answer) return
    this.found = (answer.result.drawings ?? []).map((record) =>
      this.know(formatDataToTreeNode(record, undefined, this.nodes.get(record.projectId))),
    )
    this.changed.dispatch()
  }

  /** What stands at the top of the tree. */
  get top(): ResourceNode[] {
    const word = this.projectWord.trim().toLocaleLowerCase()
    const list = this.found ?? this.projects.filter(({ name }) => name.toLocaleLowerCase().includes(word))
    return sortList(this.sorting, list)
  }

  /** What is shown below a node, as far as it is known. */
  below(id: string): ResourceNode[] | undefined {
    const list = this.children.get(id)
    return list && sortList(this.sorting, this.options.allowDrawing ? list : list.filter(({ isLeaf }) => !isLeaf))
  }

  /** Drawings that lie there, for a name that is still free. */
  namesIn(id: string): string[] {
    return (this.children.get(id) ?? []).filter(({ isLeaf }) => isLeaf).map(({ name }) => name)
  }
}
