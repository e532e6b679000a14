import { computed, ref } from 'vue'
import { checkUserNameUnique, getPubUser, getPubUserListWithStore, updateUser, type PubUser } from '@/api/account'
import type { Id } from '@/api/replies'
import { accepted } from '@/core/base/backend/reply'
import { appStore } from '@/core/store'
import { includeAuthority, mayOrTell } from '@/core/store/rights'
import { useShownForm } from './useShownForm'

/** All that is saved together, so that nobody gets the roles of another account, or none. */
interface Account {
  userinfo: PubUser
  /** The account's name as the backend has it. */
  savedName: string
  storeUser?: object
  roles: Id[]
}

/** The signed-in user's own account. */
export function useAccountForm() {
  const lastLoginTime = ref<number>()

  async function findLastLogin(realName?: string) {
    const { rows } = await getPubUserListWithStore({ pageNo: 1, realName })
    for (const row of rows ?? [])
      if (row.realName === realName && row.lastLoginTime) lastLoginTime.value = row.lastLoginTime
  }

  const mayLoad = () => includeAuthority('userManView')
  async function fetchAccount(): Promise<Account | undefined> {
    const id = appStore.state.user.userLoginInfo?.userVO?.id
    if (!id || !mayLoad()) return undefined
    const { user, storeUser, userRoles } = accepted(await getPubUser({ id }))
    if (!user) return undefined
    // A failure has been told, and the rest of the account shows without it.
    findLastLogin(user.realName).catch(() => {})
    return {
      userinfo: user,
      savedName: user.userName,
      storeUser,
      roles: (userRoles ?? []).flatMap(({ roleId }) => roleId || [])
    }
  }

  async function send({ userinfo, savedName, storeUser, roles }: Account) {
    const { id: userId, userName } = userinfo
    if (userName !== savedName) {
      const { isValid } = accepted(await checkUserNameUnique({ userId, value: userName }))
      if (!isValid) return { statusCode: 0, content: '账号名重复，请修改' }
    }
    return updateUser({ user: JSON.stringify(userinfo), storeUserJson: JSON.stringify(storeUser), roles })
  }

  const account = useShownForm('账号信息', fetchAccount, send)
  const missing = computed(() => (mayLoad() ? account.missing.value : undefined))
  const edit = () => mayOrTell('userManView', '权限不足，请联系贵公司负责人授权') && account.edit()

  return { ...account, missing, edit, lastLoginTime }
}
