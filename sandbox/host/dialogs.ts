/* The tablet's own toast, alert and camera view, above everything that the page shows. */

const style = new CSSStyleSheet()
style.replaceSync(`
.host-toast { position: fixed; z-index: 99999; left: 50%; bottom: 80px; transform: translateX(-50%); padding: 10px 18px;
  border-radius: 20px; background: #333e; color: #fff; font: 15px sans-serif; }
.host-dialog { width: 380px; padding: 22px; border: 0; border-radius: 14px; font: 16px/1.6 sans-serif; }
.host-dialog::backdrop { background: #0007; }
.host-dialog h2 { margin: 0 0 8px; font-size: 18px; }
.host-dialog button { display: block; min-width: 88px; min-height: 44px; margin: 16px 0 0 auto; border: 0; background: none;
  color: #0b66e4; font: inherit; font-weight: 600; }`)
// Spreads the old list, so that sheets the page has already adopted stay in force.
document.adoptedStyleSheets = [...document.adoptedStyleSheets, style]

const element = <K extends keyof HTMLElementTagNameMap>(tag: K, text: string, className = '') =>
  Object.assign(document.createElement(tag), { textContent: text, className })

let toast: HTMLElement | undefined
export const nativeToast = {
  hide(done?: () => void) {
    toast?.remove()
    done?.()
  },
  show(message: string, duration: 'short' | 'long') {
    // The timer keeps hold of its own element, because `toast` may point to a newer one by then,
    // which would vanish too early. hide reaches only the latest toast.
    const shown = (toast = element('div', message, 'host-toast'))
    document.body.append(shown)
    setTimeout(() => shown.remove(), duration === 'long' ? 3500 : 2000)
  }
}

/** Returns the function that closes it. */
export function showDialog(title: string, message: string, label: string, pressed?: () => void) {
  const dialog = element('dialog', '', 'host-dialog')
  const button = element('button', label)
  const close = () => dialog.remove()
  button.onclick = () => {
    // Closes first, so `pressed` can open another dialog or leave the page.
    close()
    pressed?.()
  }
  // Escape would otherwise close the dialog without calling `pressed`, and a caller such as the
  // camera view would go on waiting for its end.
  dialog.oncancel = (event) => event.preventDefault()
  dialog.append(element('h2', title), element('div', message), button)
  document.body.append(dialog)
  dialog.showModal()
  return close
}
