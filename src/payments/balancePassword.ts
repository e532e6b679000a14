import { ref, shallowRef, watch } from 'vue'
import type { Id } from '@/api/replies'
import type { Amount } from '@/core/base/money'

/** Somebody waits for what the cashier does in a popup: true when it may go on. */
export function useAnswer() {
  let give: ((mayGoOn: boolean) => void) | undefined
  return {
    wait: () => new Promise<boolean>((resolve) => (give = resolve)),
    give(mayGoOn: boolean) {
      give?.(mayGoOn)
      give = undefined
    }
  }
}

/** The member agrees that their balance pays: with its password, which can be changed on the way. */
export function useBalancePassword() {
  const balanceVerifyVisible = ref(false)
  const balanceVerifyOptions = shallowRef<{ title?: string; clientId?: Id; balanceAmount?: Amount }>({})
  const balanceChangePwdVisible = ref(false)
  const balanceChangePwdOptions = shallowRef<{ title?: string; clientId?: Id }>({})
  const verified = useAnswer()
  watch(balanceVerifyVisible, (isShown) => isShown || verified.give(false), { flush: 'sync' })

  return {
    balanceVerifyVisible,
    balanceVerifyOptions,
    balanceChangePwdVisible,
    balanceChangePwdOptions,
    /** True once the member's password has been given. */
    verifyBalance(clientId: Id | undefined, balanceAmount: Amount) {
      balanceVerifyOptions.value = { title: '密码验证', clientId, balanceAmount }
      balanceVerifyVisible.value = true
      return verified.wait()
    },
    onBalanceVerifyConfirm() {
      verified.give(true)
      balanceVerifyVisible.value = false
    },
    onOpenBalanceChangePwd() {
      balanceVerifyVisible.value = false
      balanceChangePwdOptions.value = { title: '会员密码修改', clientId: balanceVerifyOptions.value.clientId }
      balanceChangePwdVisible.value = true
    }
  }
}
