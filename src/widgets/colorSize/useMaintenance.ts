import { reactive } from 'vue'
import type { AttributeGroup } from '@/api/attributes'
import type { Id } from '@/api/replies'
import { yesTo } from '@/core/base/backend/answer'
import { afterTaps } from '@/core/base/input/afterTaps'
import { isSameId } from '@/core/base/ids'
import { confirmed, showFail, showSuccess, showText, whileBusy } from '@/core/base/messages'
import { nameFault } from '@/core/base/nameFault'
import { removeControlChars } from '@/core/base/text'
import { mayOrTell } from '@/core/store/rights'
import { ALL_GROUP, KINDS, STOPPED_GROUP, type KindName, type Shade } from './kinds'
import type { Groups } from './useGroups'

/** The company's colours or sizes and their groups are added, changed and deleted, for all goods at once. */
export function useMaintenance(name: KindName, groups: Groups, deleted: (row: Shade) => void) {
  const kind = KINDS[name]
  const mayEdit = () => mayOrTell(kind.right, '权限不足，请联系贵公司负责人授权')
  const mayBeCalled = (text: string) => {
    const fault = nameFault('名字', removeControlChars(text))
    if (fault) showFail(fault)
    return !fault
  }

  const group = reactive({ visible: false, name: '', edited: undefined as AttributeGroup | undefined })
  function openGroup(edited?: AttributeGroup) {
    if (!mayEdit()) return
    if (edited?.id === ALL_GROUP) return showText('全部不可操作')
    if (edited?.id === STOPPED_GROUP) return showText('停用不可操作')
    Object.assign(group, { visible: true, name: edited?.name ?? '', edited })
  }
  const submitGroup = afterTaps(async () => {
    const { name: newName, edited } = group
    if (!mayBeCalled(newName)) return
    const check = await yesTo(kind.checkGroupName({ newName }, {}))
    if (!check) return
    if (!check.isValid) {
      if (!edited) {
        showText(`${kind.word}组已存在`)
        return kind.loadGroups()
      }
      // Nothing has changed, or the name belongs to another.
      group.visible = false
      return groups.show(edited.id)
    }
    if (!(await yesTo(kind.saveGroup({ ...edited, name: newName })))) return kind.loadGroups()
    group.visible = false
    await kind.loadGroups()
    const added = kind.groups()[kind.groups().length - 1]
    groups.show(edited?.id ?? added?.id ?? ALL_GROUP)
    kind.groupSaved()
  })
  async function deleteGroup() {
    const { id, name: itsName } = group.edited!
    if (!(await confirmed({ message: `是否要删除${itsName}`, danger: true }))) return
    const deleting = whileBusy('', () => kind.deleteGroup({ id }))
    const reply = await yesTo(deleting, '删除失败', showText)
    if (!reply) return
    group.visible = false
    if (isSameId(groups.active.value.id, id)) groups.show(ALL_GROUP)
    if (reply.content) showText(reply.content)
    await kind.loadGroups()
  }

  const item = reactive({
    visible: false,
    name: '',
    groupId: ALL_GROUP as Id,
    isDefault: false,
    isInUse: true,
    edited: undefined as Shade | undefined
  })
  function openItem(edited?: Shade) {
    if (!mayEdit()) return
    const noGroup = groups.isStoppedShown.value ? '' : ALL_GROUP
    Object.assign(item, {
      visible: true,
      edited,
      name: edited?.name ?? '',
      groupId: edited ? edited[kind.group] || noGroup : groups.active.value.id,
      isDefault: edited?.isDefault === 1,
      isInUse: !edited || edited.status === 1
    })
  }
  const submitItem = afterTaps(async () => {
    const { edited, name: newName, groupId } = item
    if (!mayBeCalled(newName)) return
    if (!groups.groups.value.some(({ id }) => isSameId(id, groupId)))
      return showFail(`所选分组不存在，请清空缓存或重新选择${kind.word}组`)
    const isRenamed = newName !== edited?.name
    const check = !isRenamed || (await yesTo(kind.checkName({ newName, id: edited?.id }, {})))
    if (!check) return
    if (check !== true && !check.isValid) {
      showText(`${kind.word}已存在`)
      // It may be newer than the list.
      return kind.load()
    }
    const saving = kind.save({
      ...edited,
      status: item.isInUse ? '1' : '0',
      isDefault: item.isDefault ? '1' : '0',
      showOrder: edited?.showOrder ?? 100,
      name: newName,
      [kind.group]: groupId
    })
    if (!(await yesTo(saving, '', () => showFail('操作失败，请重试')))) return kind.load()
    await kind.load()
    groups.show(groupId)
    item.visible = false
    showSuccess('操作成功')
  })
  async function deleteItem() {
    const row = item.edited!
    if (!(await confirmed({ message: `是否要删除${row.name}`, danger: true }))) return
    item.visible = false
    const isInUse = () => showFail(`删除失败，不能删除已被使用的${kind.word}！`)
    const deleting = whileBusy('', () => kind.remove({ id: row.id }))
    if (!(await yesTo(deleting, '', isInUse))) return
    showSuccess('删除成功')
    deleted(row)
    await kind.load()
  }

  return { group, openGroup, submitGroup, deleteGroup, item, openItem, submitItem, deleteItem }
}
