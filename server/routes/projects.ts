/*
 * Lists projects, and lists, searches, creates and copies drawings. Both are rows of the holder
 * table, told apart by kind, and a drawing points to its project by that row's key. The lists
 * check access within their SQL, while the ids named in a search or a copy go through
 * drawings.open. Rows of projects and of drawings pass through resourceOf, which gives them the
 * form that clients receive. Folders are not kept here, so their lists are empty.
 */
import { picturePath } from '#common/protocol/pictures.ts'
import { type Parents, projectEndpoints, type Resource, type Structure } from '#common/protocol/projects.ts'
import type { User } from '../accounts.ts'
import { type Holder, listed, pictured } from '../drawings.ts'
import { asText, mustBe, Refusal } from '../refusal.ts'
import { routes } from '../route.ts'
import { Versions } from '../versions.ts'

interface Row extends Omit<Resource, 'modules' | 'thumbnailPath'> {
  modules: string | null
  pictured: number | null
}

const MAX_SOURCES = 1000

export default routes({
  endpoints: projectEndpoints,
  handlers: ({ db, drawings }) => {
    const versions = new Versions(db, drawings)
    const fields = `h.id, ${listed('name')}, h.created AS createAt, h.last_update AS lastUpdate,
      user.account AS owner, ${listed('modules')}, ${pictured}`
    // The condition becomes part of the SQL text, so it has to be a constant from this code;
    // values go in through :key.
    const projectsWhere = (condition: string) => {
      const rows = db.prepare<{ key: number }, Row>(
        `SELECT ${fields}, h.id AS projectId FROM holder h JOIN user ON user.key = h.owner
         WHERE h.kind = 'project' AND ${condition} ORDER BY h.key`,
      )
      return ({ key }: { key: number }) => rows.all({ key }).map(resourceOf)
    }
    const own = projectsWhere('h.owner = :key')
    const open = projectsWhere('EXISTS (SELECT 1 FROM holder d WHERE d.project = h.key AND d.public)')
    // Membership belongs to drawings, so a project counts as shared when the account is a member
    // of at least one drawing in it; its own projects are left out.
    const shared = projectsWhere(
      `h.owner <> :key AND EXISTS (
         SELECT 1 FROM holder d JOIN member ON member.holder = d.key WHERE d.project = h.key AND member.user = :key)`,
    )
    // Here :key is the key of a project, not of an account as above.
    const one = projectsWhere('h.key = :key')
    /** Drawings that the account may read, of one project or of all. */
    const readable = db.prepare<{ user: number; project: number | null }, Row>(
      `SELECT ${fields}, p.id AS projectId, p.id AS parentId
       FROM holder h JOIN holder p ON p.key = h.project JOIN user ON user.key = h.owner
       WHERE h.kind = 'drawing' AND (:project IS NULL OR h.project = :project) AND (
         h.owner = :user OR h.public OR EXISTS (SELECT 1 FROM member m WHERE m.holder = h.key AND m.user = :user))
       ORDER BY h.key`,
    )
    // Without a project the null switches that filter off, and readable drawings of all projects
    // come back.
    const drawingsFor = (user: User, project: Holder | undefined) =>
      readable.all({ user: user.key, project: project?.key ?? null }).map(resourceOf)

    const inPage = <T>(items: T[]) => ({ result: { items, total: items.length } })
    const structure = ({ user, drawing }: { user: User; drawing: Holder }): { result: Structure } => ({
      result: { folders: [], drawings: drawingsFor(user, drawing) },
    })
    const mustBeOwn = (user: User, account: string) => {
      if (account.toLowerCase() !== user.account.toLowerCase()) throw new Refusal('FORBIDDEN')
    }

    return {
      ownProjects: ({ user, path }) => {
        mustBeOwn(user, path.account)
        // It has to run before own(), whose query would miss a project stored afterwards.
        drawings.homeProject(user)
        return inPage(own(user))
      },
      publicProjects: ({ user, query }) => {
        // Without an account the answer holds whole projects; with one it holds only the ids of
        // the account's own.
        if (query.account === undefined) return { result: open(user) }
        mustBeOwn(user, query.account)
        drawings.homeProject(user)
        return { result: own(user).map(({ id }) => id) }
      },
      sharedProjects: ({ user, query }) =>
        inPage(shared(user).filter(({ id }) => query.project_id === undefined || id === query.project_id)),
      approvedProjects: () => ({ result: [] }),
      teams: () => ({ result: [] }),
      teamProjects: () => inPage([]),
      projectTeam: ({ drawing }) => ({
        result: { name: asText(drawings.recordOf(drawing).name ?? ''), extraInfo: '{}' },
      }),

      projectStructure: structure,
      folderStructure: structure,
      folderContent: ({ user, drawing }) => [{ id: drawing.id, folders: [], drawings: drawingsFor(user, drawing) }],
      folderDrawings: ({ user, drawing }) => drawingsFor(user, drawing),

      searchResources: ({ user, body }) => {
        mustBe(typeof body?.keyWord === 'string', 'keyWord')
        const project = body.projectId ? drawings.open(user, asText(body.projectId), 'read', 'project') : undefined
        const word = body.keyWord.trim().toLocaleLowerCase()
        // Case is ignored: ' Plan ' finds 'Floor plan 2'. A blank word finds every drawing in
        // reach, since each name contains the empty text.
        const found = drawingsFor(user, project).filter(({ name }) => name.toLocaleLowerCase().includes(word))
        return { result: { drawings: found } }
      },

      resourceParents: ({ user, body }) => {
        mustBe(Array.isArray(body) && body.length <= MAX_SOURCES, 'body')
        const all = new Map(drawingsFor(user, undefined).map((resource) => [resource.id, resource]))
        const projects = new Map<string, Resource | undefined>()
        const projectOf = (id: string): Resource | undefined => {
          const holder = drawings.find(id)
          return holder?.kind === 'project' && drawings.access(user, holder) ? one(holder)[0] : undefined
        }
        return {
          result: [...new Set(body.map(asText))].flatMap((id): Parents[] => {
            const drawing = all.get(id.toLowerCase())
            // An id that is no readable drawing is tried as a project.
            const key = drawing?.projectId ?? id
            // has() is asked instead of get(), since undefined is kept as well: a project that may
            // not be seen is looked up once, however many ids lead to it.
            if (!projects.has(key)) projects.set(key, projectOf(key))
            const project = projects.get(key)
            return project ? [{ info: drawing ?? project, folders: [], project }] : []
          }),
        }
      },

      addDrawing: ({ user, body }) => {
        mustBe(typeof body?.project_id === 'string', 'project_id')
        const { name, project_id, customedProps } = body
        return { result: drawings.recordOf(drawings.create(user, { name, project_id, customedProps })) }
      },
      copyDrawing: async ({ user, drawing, body }) => {
        mustBe(typeof body.name === 'string', 'name')
        const project = drawings.open(user, asText(body.projectId), 'own', 'project')
        // Rights may change while the copy is awaited, so the callback asks for both again by id.
        const copy = await versions.copyAsDrawing(user, drawing, project, body.name, () => {
          drawings.open(user, drawing.id, 'read')
          drawings.open(user, project.id, 'own')
        })
        return { result: drawings.recordOf(copy) }
      },
    }
  },
})

/**
 * The fields modules and thumbnailPath are left out when there is nothing to put in them. Revision
 * 0 still yields a path, because the test is against null and not for truth.
 */
function resourceOf({ modules, name, pictured, ...row }: Row): Resource {
  return {
    ...row,
    name,
    ...(modules && { modules: JSON.parse(modules) }),
    ...(pictured !== null && { thumbnailPath: picturePath(row.id, pictured) }),
  }
}
