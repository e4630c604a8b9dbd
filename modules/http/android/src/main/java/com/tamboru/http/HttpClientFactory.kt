package com.tamboru.http

import android.content.Context
import com.facebook.react.modules.network.OkHttpClientFactory
import com.facebook.react.modules.network.OkHttpClientProvider
import java.io.File
import java.io.IOException
import java.util.concurrent.TimeUnit
import okhttp3.Cache
import okhttp3.ConnectionPool
import okhttp3.Dns
import okhttp3.Interceptor
import okhttp3.OkHttpClient
import okhttp3.Response
import okhttp3.internal.connection.RealConnection

/**
 * The time between two pings on a websocket or HTTP/2 connection. If a ping isn't answered before
 * the next one, OkHttp closes the connection and all its requests fail. On a slow line, a photo
 * that is being uploaded delays the answer. So this is no shorter than the app's usual timeouts.
 */
private const val PING_SECONDS = 30L

private const val CACHE_BYTES = 10L * 1024 * 1024

/**
 * Creates the HTTP clients for `fetch`, pictures and websockets. They have React Native's settings,
 * and also detect connections that are dead but not closed, as after a router has restarted.
 */
internal class HttpClientFactory(private val context: Context) : OkHttpClientFactory {
  // All clients share one cache, because two caches would damage each other's files in this folder.
  private val cache by lazy { Cache(File(context.cacheDir, "http-cache"), CACHE_BYTES) }

  private val addressOrder = AddressOrder(Dns.SYSTEM)

  override fun createNewNetworkModuleClient(): OkHttpClient {
    val pool = ConnectionPool()
    return OkHttpClientProvider.createClientBuilder()
      .cache(cache)
      .connectionPool(pool)
      .dns(addressOrder)
      .eventListener(addressOrder)
      .pingInterval(PING_SECONDS, TimeUnit.SECONDS)
      .addNetworkInterceptor(UnansweredRequests(pool))
      .build()
  }
}

/**
 * Stops using a connection once the app has cancelled a request on it that got no answer: the
 * connection may be dead. Other requests on it go on, because the server may only be slow.
 */
private class UnansweredRequests(private val pool: ConnectionPool) : Interceptor {
  override fun intercept(chain: Interceptor.Chain): Response =
    try {
      chain.proceed(chain.request())
    } catch (error: IOException) {
      if (chain.call().isCanceled()) {
        (chain.connection() as? RealConnection)?.let { synchronized(it) { it.noNewExchanges = true } }
        pool.evictAll()
      }
      throw error
    }
}
