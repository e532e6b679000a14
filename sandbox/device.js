// The browser poses as the device that the address names: /?device=pc (when it names none), shell (the PC's page in the
// desktop shell), tablet or ipad.
;(() => {
  const chrome = /Chrome\/\S+/.exec(navigator.userAgent)?.[0] ?? 'Chrome/120.0.0.0'
  const pc = {
    userAgent: `Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) ${chrome} Safari/537.36`,
    platform: 'Win32',
    maxTouchPoints: 0
  }
  const devices = {
    pc,
    shell: { ...pc, userAgent: `${pc.userAgent} ShopTillShell` },
    tablet: {
      userAgent: `Mozilla/5.0 (Linux; Android 11; Till-10) AppleWebKit/537.36 (KHTML, like Gecko) ${chrome} Safari/537.36`,
      platform: 'Linux armv8l',
      maxTouchPoints: 5
    },
    ipad: {
      userAgent:
        'Mozilla/5.0 (iPad; CPU OS 15_6 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/15.6 Mobile/15E148 Safari/604.1',
      platform: 'iPad',
      maxTouchPoints: 5
    }
  }
  const device = devices[new URLSearchParams(location.search).get('device')] ?? pc
  for (const [name, value] of Object.entries(device)) Object.defineProperty(navigator, name, { get: () => value })

  document.cookie = `sandboxZone=${Intl.DateTimeFormat().resolvedOptions().timeZone}; Path=/; SameSite=Lax`

  // Hosts must be there before the app looks for them; a PC has a scanner gun that types.
  const host = (name) => document.write(`<script type="module" src="/sandbox/host/${name}.ts"></script>`)
  if (device.platform !== 'Win32') host('tablet')
  else addEventListener('load', () => import('/sandbox/host/keyboard.ts'))
  if (device === devices.shell) host('shell')
})()
