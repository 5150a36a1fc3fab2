/*
 * Renders the fold-out with which a drawing is shared: the members with their rights, when there
 * are some, and a form that posts one account and its right to `/share`. The drawing's id and the
 * way back travel as hidden fields, since the form itself knows neither. The last choice,
 * `closed`, sends an empty right instead of a word.
 */
import type { DrawingAccess } from '#common/protocol/records.ts'
import { type Html, html, icon } from './html.ts'
import type { PageTexts } from './pageTexts.ts'

const PEOPLE =
  'M9 11a3 3 0 1 0 0-6 3 3 0 0 0 0 6M3.5 19.5a5.5 5.5 0 0 1 11 0M15.5 5.5a3 3 0 0 1 0 5.5M17.5 14.5a5.5 5.5 0 0 1 3 5'

/** Shows who may do what with a drawing or a model, and lets in one more. */
export const sharing = (id: string, members: DrawingAccess['members'], texts: PageTexts, back = '/'): Html => html`
<details name="open" class="share"><summary title="${texts.share}" aria-label="${texts.share}">${icon(PEOPLE)}</summary>
<div>
${members.length ? html`<ul>${members.map(({ account, right }) => html`<li>${account} ${texts[right]}`)}</ul>` : undefined}
<form method="post" action="/share" class="upright">
<input type="hidden" name="drawing" value="${id}"><input type="hidden" name="back" value="${back}">
<input name="account" placeholder="${texts.account}" aria-label="${texts.account}" required>
<select name="right" aria-label="${texts.right}">
<option value="edit">${texts.edit}<option value="read">${texts.read}<option value="">${texts.closed}</select>
<button>${texts.share}</button>
</form></div></details>`
