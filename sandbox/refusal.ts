/** The shop says no: the caller is told why, and nothing has changed. */
export class Refusal extends Error {
  constructor(
    content: string,
    readonly statusCode = 0,
    readonly object?: unknown,
    readonly httpStatus = 200
  ) {
    super(content)
  }
}

export function refuse(content: string, statusCode?: number, object?: unknown, httpStatus?: number): never {
  throw new Refusal(content, statusCode, object, httpStatus)
}
