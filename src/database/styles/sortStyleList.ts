interface Named {
  attrs: { name?: unknown }
}

const groups: readonly RegExp[] = [/^_/, /^[0-9]/, /^[A-Za-z]/, /^[\u4e00-\u9fff]/]

/**
 * The order in which styles are shown: those that the program has made, then by figures, letters and Chinese characters.
 * Figures count by the first one alone.
 */
export function sortStyleList<S extends Named>(list: readonly S[]): S[] {
  const nameOf = ({ attrs }: S) => String(attrs.name ?? '')
  const groupOf = (style: S) => {
    const index = groups.findIndex((group) => group.test(nameOf(style)))
    return index < 0 ? groups.length : index
  }
  return list.toSorted((a, b) => {
    const group = groupOf(a)
    if (group !== groupOf(b)) return group - groupOf(b)
    if (group === 1) return Number(nameOf(a)[0]) - Number(nameOf(b)[0])
    return group === 2 ? nameOf(a).localeCompare(nameOf(b)) : 0
  })
}
