import { computed, reactive } from 'vue'
import type { Id } from '@/api/replies'
import { perUser } from '@/core/base/storage'
import { appStore } from '@/core/store'

const kept = perUser<boolean>('noUseGiftBalance')
const chosen = reactive(new Map<Id, boolean>())
const userId = () => appStore.state.user.userLoginInfo?.userVO?.id ?? ''

/** "不使用赠金": payments leave the member's gift money alone. Kept for each user of this terminal. */
export const noUseGiftBalance = computed({
  get: () => chosen.get(userId()) ?? Boolean(kept.get(userId())),
  set(on) {
    chosen.set(userId(), on)
    kept.set(userId(), on)
  }
})
