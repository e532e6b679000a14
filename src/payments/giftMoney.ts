import { computed, reactive } from 'vue'
import type { Id } from '@/api/replies'
import { perUser } from '@/core/base/kept/storage'
import { currentUserId } from '@/core/store/userSettings'

const kept = perUser<boolean>('noUseGiftBalance')
const chosen = reactive(new Map<Id, boolean>())

/** "不使用赠金": payments leave the member's gift money alone. Kept for each user of this terminal. */
export const noUseGiftBalance = computed({
  get: () => chosen.get(currentUserId()) ?? Boolean(kept.get(currentUserId())),
  set(on) {
    chosen.set(currentUserId(), on)
    kept.set(currentUserId(), on)
  }
})
