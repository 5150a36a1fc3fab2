/*
 * Answers questions about approvals with empty lists and a count of zero, and refuses to start one
 * with `NOT_AVAILABLE`.
 */
import { approvalEndpoints } from '#common/protocol/approvals.ts'
import { Refusal } from '../refusal.ts'
import { routes } from '../route.ts'

export default routes({
  endpoints: approvalEndpoints,
  handlers: () => ({
    approvalModels: () => ({ result: [] }),
    approvalCount: () => ({ result: 0 }),
    approvals: () => ({ result: [] }),
    startApproval: () => {
      throw new Refusal('NOT_AVAILABLE')
    },
  }),
})
