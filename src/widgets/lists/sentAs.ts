/**
 * How each field of a filter form is sent. One without its row doesn't compile: it would stand in the form and narrow
 * nothing down.
 */
export type SentAs<Form, Query> = { readonly [Field in keyof Form]: (chosen: Form[Field]) => Query }

export function queryOf<Form extends object, Query extends object>(sentAs: SentAs<Form, Query>, form: Form): Query {
  const fields = Object.keys(sentAs) as (keyof Form)[]
  return Object.assign({}, ...fields.map((field) => sentAs[field](form[field])))
}
