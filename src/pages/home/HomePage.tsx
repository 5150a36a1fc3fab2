import { useEffect } from 'react'

/** Without a page in its address the program shows the drawings, and the server has a list of them. */
export default function HomePage() {
  useEffect(() => location.replace('/'), [])
  return null
}
