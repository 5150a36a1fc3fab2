type Text = (id: string) => string

interface Kind {
  readonly typeName?: string
}

/**
 * What an object is, in the language of the page. A class without a name of its own has that of the class that it
 * extends; features name theirs with a message "kind." and the type name.
 */
export function kindName(entity: object, text: Text): string {
  for (let kind = entity.constructor as Kind | null; kind?.typeName; kind = Object.getPrototypeOf(kind)) {
    const id = `kind.${kind.typeName}`
    const name = text(id)
    if (name !== id) return name
  }
  return text('kind.object')
}
