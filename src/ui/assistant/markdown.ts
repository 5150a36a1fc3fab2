export interface Block {
  kind: 'h1' | 'h2' | 'hr' | 'p'
  /** The beginning of a paragraph. */
  bold?: string
  text: string
}

/** The lines of an answer. They are shown as text, whatever stands in them. */
export function convertMakeDown(text: string): Block[] {
  if (!text) return []
  return text.split('\n').map((line): Block => {
    const first = /^(?:- )?# (.*)$/.exec(line)
    if (first) return { kind: 'h1', text: first[1] }
    if (line.startsWith('## ')) return { kind: 'h2', text: line.slice(3) }
    if (line.trim() === '---') return { kind: 'hr', text: '' }
    const [whole = '', bold] = /^\*\*(.+?)\*\*/.exec(line) ?? []
    return { kind: 'p', ...(bold && { bold }), text: line.slice(whole.length) }
  })
}
