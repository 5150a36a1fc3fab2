import { type ById, forAccounts, forReaders } from './endpoints.ts'
import type { StoredRecord } from './records.ts'

const PROJECTS = 'api/project-management/v1'
const ofProject = { kind: 'project' } as const

/** A project or a drawing as the lists show it. */
export interface Resource {
  id: string
  name: string
  createAt: string
  lastUpdate: string
  /** Account. */
  owner: string
  /** Of a drawing: there are no folders between it and its project. */
  parentId?: string
  projectId: string
  /** Of a project: the numbers of its disciplines. */
  modules?: number[]
  /** Of a drawing's picture, below the server's address. */
  thumbnailPath?: string
}

export interface Structure {
  folders: Resource[]
  drawings: Resource[]
}

/** Where a drawing or project lies. */
export interface Parents {
  info: Resource
  folders: Resource[]
  project: Resource
}

type Result<T> = { answer: { result: T } }
type Listed<T> = Result<{ items: T[]; total: number }>

export const projectEndpoints = {
  /** Those of the account itself. */
  ownProjects: forAccounts<{ path: { account: string } } & Listed<Resource>>(
    'GET',
    `${PROJECTS}/projects/users/:account`,
  ),
  /** Those with drawings that everybody may read; with the own `account` the identifiers of its projects. */
  publicProjects: forAccounts<{ query: { account?: string } } & Result<Resource[] | string[]>>(
    'GET',
    `${PROJECTS}/projects`,
  ),
  /** Those of others who share drawings with the account. */
  sharedProjects: forAccounts<{ query: { project_id?: string; only_template?: boolean } } & Listed<Resource>>(
    'GET',
    `${PROJECTS}/collaborate/projects`,
  ),
  /** Approvals ask for it. This server has none, nor teams. */
  approvedProjects: forAccounts<Result<Resource[]>>('GET', `${PROJECTS}/collaborate/projects/all`),
  teams: forAccounts<{ path: { account: string } } & Result<never[]>>('GET', `${PROJECTS}/teams/users/:account`),
  teamProjects: forAccounts<{ path: { team: string } } & Listed<Resource>>('GET', `${PROJECTS}/teams/:team/projects`),
  projectTeam: forReaders<ById & Result<{ name: string; extraInfo: string }>>(
    'GET',
    `${PROJECTS}/project/:id/team`,
    'path.id',
    ofProject,
  ),

  /** What of it the account may read. */
  projectStructure: forReaders<ById & Result<Structure>>(
    'GET',
    `${PROJECTS}/projects/:id/structure`,
    'path.id',
    ofProject,
  ),
  folderStructure: forReaders<ById & Result<Structure>>(
    'GET',
    `${PROJECTS}/folders/:id/structure`,
    'path.id',
    ofProject,
  ),
  folderContent: forReaders<ById & { answer: ({ id: string } & Structure)[] }>(
    'GET',
    `${PROJECTS}/folder/:id/content`,
    'path.id',
    ofProject,
  ),
  folderDrawings: forReaders<ById & { answer: Resource[] }>(
    'GET',
    `${PROJECTS}/folder/:id/drawings`,
    'path.id',
    ofProject,
  ),
  /** Drawings by a part of their name. */
  searchResources: forAccounts<{ body: { keyWord: string; projectId?: string } } & Result<{ drawings: Resource[] }>>(
    'POST',
    `${PROJECTS}/resources/search/page`,
  ),
  resourceParents: forAccounts<{ body: string[] } & Result<Parents[]>>('POST', `${PROJECTS}/resources/parents`),

  /** Only in a project of one's own. */
  addDrawing: forAccounts<
    { body: { name: string; project_id: string; customedProps?: object } } & Result<StoredRecord>
  >('POST', `${PROJECTS}/drawing`),
  /** A drawing of one's own with everything that the source shows now, but not its history nor who else may open it. */
  copyDrawing: forReaders<{ body: { drawingId: string; name: string; projectId: string } } & Result<StoredRecord>>(
    'POST',
    `${PROJECTS}/drawing/copy`,
    'body.drawingId',
  ),
}
