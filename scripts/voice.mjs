// node scripts/voice.mjs: speaks the clips in public/media anew. Needs Debian's espeak-ng, sox and libsox-fmt-mp3; the
// clips are part of the repository, so that nothing else needs them.
import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { root } from './prepare.mjs'

/** File and what it says, in pinyin: the synthesiser reads no characters. */
const WORDS = {
  0: 'ling2',
  1: 'yi1',
  2: 'er4',
  3: 'san1',
  4: 'si4',
  5: 'wu3',
  6: 'liu4',
  7: 'qi1',
  8: 'ba1',
  9: 'jiu3',
  o: 'dian3',
  a: 'shi2',
  b: 'bai3',
  c: 'qian1',
  d: 'wan4',
  e: 'yi4',
  y: 'yuan2',
  it: 'zheng3',
  g: 'zhi1 fu4 dao4 zhang4',
  lot: 'nin2 shou1 dao4 duo1 bi3 fu4 kuan3, qing3 cha2 kan4'
}

const folder = mkdtempSync(path.join(tmpdir(), 'voice-'))
const spoken = path.join(folder, 'spoken.wav')
/** Cuts the silence before the word, then turns it round; a short fade keeps the sound that a word begins with. */
const trim = (fade) => ['silence', '1', '0.01', '0.2%', 'fade', fade, 'reverse']
// As loud as it gets without clipping: shops are noisy, and a tablet's speaker is small.
const loud = ['norm', '-8', 'highpass', '150', 'compand', '0.005,0.1', '6:-60,-40,-20,-12,0,-8', 'norm', '-2']
for (const [file, words] of Object.entries(WORDS)) {
  execFileSync('espeak-ng', ['-v', 'cmn-latn-pinyin', '-s', words.includes(' ') ? '160' : '135', '-w', spoken, words])
  const clip = path.join(root, 'public', 'media', `${file}.mp3`)
  execFileSync('sox', [spoken, '-C', '32', clip, ...trim('0.002'), ...trim('0.02'), ...loud])
}
rmSync(folder, { recursive: true })
