import qs from 'qs'

/**
 * The query-string body of a form post: percent-encoded UTF-8, nested records in brackets, lists with their
 * indices ("indices"), empty brackets ("brackets") or repeated plain keys ("repeat").
 */
export const encodeForm = (form: object | undefined, lists: 'indices' | 'brackets' | 'repeat' = 'indices') =>
  qs.stringify(form ?? {}, { arrayFormat: lists })
