// Written so that any browser understands it. `URL.parse` came with the oldest versions that the client works in.
if (!URL.parse) {
  document.querySelector('#tovFrame p').textContent = /^tr/i.test(navigator.language)
    ? 'Bu tarayıcı Oxvale Trekwell için çok eski. iOS 18, Chrome 126, Firefox 140 veya daha yenisi gerekiyor.'
    : 'This browser is too old for Oxvale Trekwell. It needs iOS 18, Chrome 126, Firefox 140 or newer.';
}
