import LhTable from './LhTable.vue'

const option = (preset: boolean) => ({ type: Boolean, default: preset })

/** The table of the reports, which take it instead of LhTable: the same one with its options set for them. */
export default {
  ...(LhTable as object),
  name: 'LhReportTable',
  props: { ...(LhTable as unknown as { props: object }).props, report: option(true), border: option(false) }
} as unknown as typeof LhTable
