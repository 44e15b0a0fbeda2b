/** Calls between browsers speak to other machines, past every policy. Whoever runs scripts of a page imports this first. */
for (const name of ['RTCPeerConnection', 'webkitRTCPeerConnection']) Reflect.deleteProperty(window, name);
