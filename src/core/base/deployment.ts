/**
 * Settings of the deployment: the addresses and keys that differ from one installation to the next.
 * Each can be set at build time under the name given with it; by default everything points at the server
 * that the page came from.
 */
const built = import.meta.env as Record<string, string | undefined>
const here = typeof location === 'undefined' ? '' : location.origin
const setting = (name: string, byDefault: string) => built[name] || byDefault

export const deployment = {
  /** Main web host: business API under /is, member-card codes under /tms. */
  webHost: setting('VITE_WEB_HOST', here),
  /** Cloud services: printing, points, company services. */
  cloudHost: setting('VITE_CLOUD_HOST', here),
  /** Content host: remote JSON files and static files. */
  contentHost: setting('VITE_CONTENT_HOST', here),
  /** Remote log store. */
  logHost: setting('VITE_LOG_HOST', here),
  /** Picture thumbnails. */
  pictureHost: setting('VITE_PICTURE_HOST', here),
  /**
   * The company's picture service: its domain, the hosts that stored addresses name, and the one for videos. By default
   * no picture comes from there.
   */
  pictureDomain: setting('VITE_PICTURE_DOMAIN', 'pictures.invalid'),
  pictureContentHost: setting('VITE_PICTURE_CONTENT_HOST', 'https://content.pictures.invalid'),
  pictureThumbHost: setting('VITE_PICTURE_THUMB_HOST', 'https://thumb.pictures.invalid'),
  pictureVideoHost: setting('VITE_PICTURE_VIDEO_HOST', 'video.pictures.invalid'),
  /** Where customers take their member card. */
  memberCardHost: setting('VITE_MEMBER_CARD_HOST', `${setting('VITE_WEB_HOST', here)}/tms`),
  /** A film, and its first picture, on how to win members among chat contacts; without one, it isn't offered. */
  memberGuideVideo: setting('VITE_MEMBER_GUIDE_VIDEO', ''),
  memberGuideCover: setting('VITE_MEMBER_GUIDE_COVER', ''),
  /** Where a shop signs up for the chat service for companies. */
  workChatSignUp: setting('VITE_WORK_CHAT_SIGN_UP', 'https://work.weixin.qq.com/'),
  /** Hosts of the RFID tag system, separated by commas, that devices mustn't call themselves: the backend does. */
  rfidApiHosts: setting('VITE_RFID_API_HOSTS', ''),
  /** Main site: print configuration file. */
  siteHost: setting('VITE_SITE_HOST', here),
  /** Help articles, service terms and privacy agreement. */
  helpHost: setting('VITE_HELP_HOST', here),
  /** Version files of the Android packages; https. */
  downloadHost: setting('VITE_DOWNLOAD_HOST', here),
  /** What the newest desktop version brings, for the production and the development build; https. */
  desktopUpdateFile: setting('VITE_DESKTOP_UPDATE_FILE', `${here}/apks/desktop/version.json`),
  desktopUpdateFileDev: setting('VITE_DESKTOP_UPDATE_FILE_DEV', `${here}/apks/desktop/version_dev.json`),
  /** Word in the user agent by which the desktop shell makes itself known. */
  desktopShellToken: setting('VITE_DESKTOP_SHELL_TOKEN', 'ShopTillShell'),
  /** Fixed 8-letter code that goes with every request for a registration SMS. */
  smsVerifyCode: setting('VITE_SMS_VERIFY_CODE', 'shoptill'),
  /** The sliding captcha: its service's script, https, and the application key there. */
  captchaScript: setting('VITE_CAPTCHA_SCRIPT', `${here}/captcha.js`),
  captchaKey: setting('VITE_CAPTCHA_KEY', 'sandbox')
}
