const LIST_KEYS = { indices: (index: string) => `[${index}]`, brackets: () => '[]', repeat: () => '' }

/**
 * The query-string body of a form post: percent-encoded UTF-8, nested records in brackets, lists with their
 * indices ("indices"), empty brackets ("brackets") or repeated plain keys ("repeat"). A null is an empty text.
 * Written out here because the libraries for it make up a tenth of the script that the login form waits for.
 */
export function encodeForm(form: object | undefined, lists: keyof typeof LIST_KEYS = 'indices') {
  const pairs: string[] = []
  function add(name: string, value: unknown) {
    if (value && typeof value === 'object')
      for (const [key, part] of Object.entries(value))
        add(name + (Array.isArray(value) ? LIST_KEYS[lists](key) : `[${key}]`), part)
    else if (value !== undefined) pairs.push(`${encodeURIComponent(name)}=${encodeURIComponent(String(value ?? ''))}`)
  }
  for (const [name, value] of Object.entries(form ?? {})) add(name, value)
  return pairs.join('&')
}
